import { answerTo } from "../recorded.ts"

/** A database that gives its recorded answers again. */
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
      // The outcome of a change. Nothing is changed here: later questions have recorded answers too.
      get: () => ({ changes: 0, id: 0 }),
      setReturnArrays: () => {}
    }
  }
}
