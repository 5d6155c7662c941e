/** A request that can't be done. Its message is shown to the person who asked; nothing of the request is kept. */
export class Refusal extends Error {
  readonly more: Record<string, unknown>;
  constructor(message: string, more: Record<string, unknown> = {}) {
    super(message);
    this.more = more;
  }
}
