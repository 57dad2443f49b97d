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
   * Does all of `work` or nothing of it: if it fails, everything is undone, and the failure is passed on. `work` uses only the
   * statements it is given: a call of the database itself would wait for the transaction, and the transaction for that call.
   */
  readonly transaction: <A>(work: (sql: Sql) => Promise<A>) => Promise<A>
  /** Closes the database once all earlier calls are done. */
  readonly close: () => Promise<void>
}

export interface DatabaseEngine extends Sql {
  readonly close: () => Promise<void>
}

/**
 * Has all calls take turns on one connection, so that no other statement slips into a transaction. The browser's engine
 * cannot open a second connection, which would be the other way to do that.
 */
export const databaseInTurns = (engine: DatabaseEngine): Database => {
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
      // After some failures, such as a full disk, the engine has already rolled back by itself.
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
