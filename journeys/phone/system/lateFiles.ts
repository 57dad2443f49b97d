import type { LateFiles } from "../../kit/lateFiles.ts"

/** A cloud drive may hand out a file long after the user has chosen it, while she is back in this app. */
export class PhonesLateFiles implements LateFiles {
  #handedOut: Promise<void> | undefined
  #handOut = () => {}

  readonly hold = async () => {
    this.#handedOut = new Promise((resolve) => {
      this.#handOut = resolve
    })
  }
  readonly handOut = async () => this.#handOut()

  /** Resolves once what was chosen just now is there. */
  readonly untilHandedOut = async () => {
    const handedOut = this.#handedOut
    this.#handedOut = undefined
    await handedOut
  }
}
