/** Something the user asked for that the shop does not do. The text is shown to the user. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly status = 400,
    /** What is answered in place of the usual failure. */
    readonly reply?: unknown,
  ) {
    super(message)
  }
}

/** A reason why the server cannot start, told in one sentence to the person who started it. */
export class StartFailure extends Error {}
