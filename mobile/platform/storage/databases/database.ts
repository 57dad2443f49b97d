import { databaseInTurns, type Database } from "./databaseInTurns"
import { openExpoDatabase } from "./expoDatabaseEngine"

/** Opens the database file of this name, creating it. Each file is opened once and shared. */
export type OpenDatabase = (name: string) => Promise<Database>

export const openDatabase: OpenDatabase = async (name) => databaseInTurns(await openExpoDatabase(name))
