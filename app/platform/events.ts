type Logger = (name: string) => void;
let logger: Logger | undefined;

/** Sets the logger that counts how often screens are opened. Without one nothing is counted. */
export const setEventLogger = (next: Logger) => void (logger = next);
export const logEvent: Logger = name => logger?.(name);
