import { makeListeners } from "@quarnix/shared/listeners"
import { makeTurns } from "@quarnix/shared/turns"
import type { Database, Sql } from "../../platform/storage/databases/databaseInTurns"

export interface AccountDatabasesOptions {
  /** Who is signed in right now. */
  readonly accountId: () => string | null
  readonly open: (account: string) => Promise<Database>
}

interface Opened {
  readonly account: string
  readonly database: Promise<Database>
}

/**
 * A database for each account, of which one at most is open. Whatever is asked belongs to the account that was signed in
 * at that moment: it finds that account's file, or fails, and never lands in another's.
 */
export const makeAccountDatabases = ({ accountId, open }: AccountDatabasesOptions) => {
  const inTurn = makeTurns()
  const { subscribe, tell } = makeListeners()
  const farewells = new Set<() => unknown>()
  let opened: Opened | null = null

  const close = async () => {
    if (opened === null) return
    const { database } = opened
    await Promise.allSettled(Array.from(farewells, async (farewell) => farewell()))
    opened = null
    // Closing waits for all requests made before.
    await database.then((each) => each.close()).catch(() => undefined)
  }

  const switchTo = (account: string | null): Promise<void> =>
    inTurn(async () => {
      if (account !== null && opened?.account === account) return
      await close()
      if (account !== null) {
        const database = open(account)
        opened = { account, database }
        await database.catch((error: unknown) => {
          opened = null
          throw error
        })
      }
      if (accountId() === account) tell()
    })

  const databaseOf = async (account: string): Promise<Database> => {
    if (opened?.account !== account) {
      if (accountId() !== account) throw new Error("对话账号已切换")
      await switchTo(account)
    }
    if (opened?.account !== account) throw new Error("对话账号数据库未就绪")
    return opened.database
  }

  const signedIn = (): string => {
    const account = accountId()
    if (account === null) throw new Error("对话需要登录账号")
    return account
  }

  return {
    /** Opens the database of the account that is signed in now, and closes that of any other. */
    follow: (): Promise<void> => switchTo(accountId()),

    /** Runs a change as one transaction. `account` is for work that began earlier, when somebody else may have been signed in. */
    write: async <A>(change: (sql: Sql) => Promise<A>, account = signedIn()): Promise<A> =>
      (await databaseOf(account)).transaction(change),

    /** Runs a query. Returns `empty` if nobody is signed in, or if the account has changed before the answer. */
    read: async <A>(empty: A, query: (sql: Sql) => Promise<A>): Promise<A> => {
      const account = accountId()
      if (account === null) return empty
      const answer = await query(await databaseOf(account))
      return accountId() === account ? answer : empty
    },

    notify: tell,

    /** Calls the listener after each `notify`. Returns what ends the subscription. */
    subscribe,

    /**
     * Calls `farewell` before the file is closed, to write what is still unwritten. It must not wait for anything else. Returns
     * what takes it back.
     */
    beforeClosing: (farewell: () => unknown): (() => void) => {
      farewells.add(farewell)
      return () => void farewells.delete(farewell)
    }
  }
}
