/**
 * A request that can't be done. Its message is shown to the person who asked. Thrown, it undoes everything; returned by
 * a handler, it keeps what was stored: a wrong try has to count.
 */
export class Refusal extends Error {
  readonly more: Record<string, unknown>;
  constructor(message: string, more: Record<string, unknown> = {}) {
    super(message);
    this.more = more;
  }
  get response() {
    return { error: true, message: this.message, ...this.more };
  }
}
