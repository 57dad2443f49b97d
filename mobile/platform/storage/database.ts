import { openExpoDatabase } from "./expoDatabaseEngine"
import { turnedDatabase, type Database } from "./turnedDatabase"

/** Opens the database file of this name, creating it. Each file is opened once and shared. */
export type OpenDatabase = (name: string) => Promise<Database>

export const openDatabase: OpenDatabase = async (name) => turnedDatabase(await openExpoDatabase(name))
