/** Something the user asked for that the shop does not do. The text is shown to the user. */
export class Refusal extends Error {
  constructor(
    message: string,
    /** 200 for clients that show the user only what comes as the reply itself. */
    readonly status = 400,
  ) {
    super(message)
  }
}

/** A reason why the server cannot start, told in one sentence to the person who started it. */
export class StartFailure extends Error {}
