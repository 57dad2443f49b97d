import { makeTurns } from "@quarnix/shared/turns"

type SqlValue = string | number | null | Uint8Array

interface SqlChange {
  readonly changes: number
  readonly lastInsertRowId: number
}

/** Values are always bound to the question marks of a statement, never written into its text. */
export interface Sql {
  /** Runs one or more statements that take no values. */
  readonly exec: (sql: string) => Promise<void>
  readonly run: (sql: string, ...values: ReadonlyArray<SqlValue>) => Promise<SqlChange>
  /** The first row, or null. The caller vouches for the type: it is what the statement selects. */
  readonly get: <Row>(sql: string, ...values: ReadonlyArray<SqlValue>) => Promise<Row | null>
  readonly all: <Row>(sql: string, ...values: ReadonlyArray<SqlValue>) => Promise<ReadonlyArray<Row>>
}

export interface Database extends Sql {
  /**
   * All of `work` or nothing of it; its failure is passed on after everything is undone. `work` uses only the
   * statements it is given: a call of the database itself would wait for the transaction, and that for it.
   */
  readonly transaction: <A>(work: (sql: Sql) => Promise<A>) => Promise<A>
  /** Waits for what was asked before. */
  readonly close: () => Promise<void>
}

export interface DatabaseEngine extends Sql {
  readonly close: () => Promise<void>
}

/**
 * One connection, one queue: a statement from elsewhere can never slip into a transaction that is under way.
 * That makes transactions exclusive without a second connection, which the browser's engine cannot open.
 */
export const turnedDatabase = (engine: DatabaseEngine): Database => {
  const inTurn = makeTurns()

  const transaction = async <A>(work: (sql: Sql) => Promise<A>): Promise<A> => {
    let ended = false
    const within =
      <Args extends ReadonlyArray<unknown>, B>(call: (...args: Args) => Promise<B>) =>
      (...args: Args) =>
        ended ? Promise.reject(new Error("The transaction has ended")) : call(...args)
    await engine.exec("BEGIN IMMEDIATE")
    try {
      const result = await work({
        exec: within(engine.exec),
        run: within(engine.run),
        get: within(engine.get) as Sql["get"],
        all: within(engine.all) as Sql["all"]
      })
      ended = true
      await engine.exec("COMMIT")
      return result
    } catch (error) {
      ended = true
      // A full disk, for one, makes the engine undo everything by itself; there is then nothing to roll back.
      await engine.exec("ROLLBACK").catch(() => undefined)
      throw error
    }
  }

  return {
    exec: (sql) => inTurn(() => engine.exec(sql)),
    run: (sql, ...values) => inTurn(() => engine.run(sql, ...values)),
    get: (sql, ...values) => inTurn(() => engine.get(sql, ...values)),
    all: (sql, ...values) => inTurn(() => engine.all(sql, ...values)),
    transaction: (work) => inTurn(() => transaction(work)),
    close: () => inTurn(() => engine.close())
  }
}
