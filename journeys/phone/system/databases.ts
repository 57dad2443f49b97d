import * as fs from "node:fs"
import { DatabaseSync, type SQLInputValue, type StatementSync } from "node:sqlite"
import { SharedObject } from "./sharedObject.ts"

class NativeStatement extends SharedObject {
  #prepared: StatementSync | undefined
  #rows: Array<unknown> = []

  prepare(database: DatabaseSync, sql: string) {
    this.#prepared = database.prepare(sql)
    this.#prepared.setReturnArrays(true)
  }

  async runAsync({ opened }: Database, values: object, blobs: object, isList: boolean) {
    const named = { ...values, ...blobs } as Record<string, SQLInputValue>
    const bound = isList ? Object.values(named) : [named]
    this.#rows = this.#prepared!.all(...(bound as Array<SQLInputValue>))
    const { changes, id } = opened.prepare("SELECT changes() AS changes, last_insert_rowid() AS id").get()!
    return { changes, lastInsertRowId: id, firstRowValues: this.#rows.shift() ?? [] }
  }
  async stepAsync() {
    return this.#rows.shift() ?? null
  }
  async getAllAsync() {
    return this.#rows.splice(0)
  }
  async getColumnNamesAsync() {
    return this.#prepared!.columns().map(({ name }) => name)
  }
  async resetAsync() {}
  async finalizeAsync() {}
}

class Database extends SharedObject {
  readonly opened: DatabaseSync
  constructor(file: string) {
    super()
    this.opened = new DatabaseSync(file)
  }

  async initAsync() {}
  async execAsync(sql: string) {
    this.opened.exec(sql)
  }
  async prepareAsync(statement: NativeStatement, sql: string) {
    statement.prepare(this.opened, sql)
    return statement
  }
  async isInTransactionAsync() {
    return this.opened.isTransaction
  }
  async closeAsync() {
    this.opened.close()
  }
}

/** Databases in files of this folder, and a way to let go of them all, as the system does when it ends the app. */
export const openDatabases = (folder: string) => {
  const opened = new Set<Database>()
  class NativeDatabase extends Database {
    constructor(file: string) {
      super(file)
      opened.add(this)
    }
  }
  const letGo = () => {
    for (const { opened: database } of opened) if (database.isOpen) database.close()
    opened.clear()
  }
  const module = {
    NativeDatabase,
    NativeStatement,
    defaultDatabaseDirectory: folder,
    ensureDatabasePathExistsAsync: async () => void fs.mkdirSync(folder, { recursive: true })
  }
  return { module, letGo }
}
