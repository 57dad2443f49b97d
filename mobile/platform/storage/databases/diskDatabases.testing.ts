import { existsSync, renameSync, rmSync } from "node:fs"
import * as path from "node:path"
import { DatabaseSync } from "node:sqlite"
import type { OpenDatabase } from "./database"
import { databaseOver } from "./database.testing"
import type { RenameDatabase } from "./renameDatabase"
import type { ReplaceDatabase } from "./replaceDatabase"

/** Databases that are there again when a test starts the app anew. */
export const diskDatabasesIn = (folder: string) => {
  const fileOf = (name: string) => path.join(folder, name)
  const openDatabase: OpenDatabase = async (name) => databaseOver(new DatabaseSync(fileOf(name)))
  const renameDatabase: RenameDatabase = async (from, to) => {
    if (existsSync(fileOf(from)) && !existsSync(fileOf(to))) renameSync(fileOf(from), fileOf(to))
  }
  const replaceDatabase: ReplaceDatabase = async (name, by) => {
    for (const part of ["", "-wal", "-shm"]) rmSync(fileOf(name + part), { force: true })
    renameSync(fileOf(by), fileOf(name))
  }
  return { openDatabase, renameDatabase, replaceDatabase }
}
