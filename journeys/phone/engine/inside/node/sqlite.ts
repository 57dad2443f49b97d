import { answerTo } from "../recorded.ts"

/** A database that says what it said then. */
export class DatabaseSync {
  readonly isOpen = true
  readonly isTransaction = false
  readonly #file: string
  constructor(file: string) {
    this.#file = file
  }
  close() {}
  exec() {}
  prepare(sql: string) {
    const question = `${this.#file} ${sql}`
    return {
      all: (...bound: ReadonlyArray<unknown>) => answerTo(`${question} ${JSON.stringify(bound)}`) ?? [],
      columns: () => answerTo(question) ?? [],
      // How much a change has changed. It is not remembered, and so nothing follows from it.
      get: () => ({ changes: 0, id: 0 }),
      setReturnArrays: () => {}
    }
  }
}
