type Logger = (name: string) => void;
let logger: Logger | undefined;

/** Where an installation counts how often its screens are opened. Nothing is counted without it. */
export const setEventLogger = (next: Logger) => void (logger = next);
export const logEvent: Logger = name => logger?.(name);
