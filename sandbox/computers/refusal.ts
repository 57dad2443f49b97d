/** The computer will not do what a command asks. The message is for the person who asked. */
export class CommandRefused extends Error {
  /** The thread that the command had made for itself is gone again. */
  readonly threadDeleted: boolean

  constructor(message: string, threadDeleted = false) {
    super(message)
    this.threadDeleted = threadDeleted
  }
}
