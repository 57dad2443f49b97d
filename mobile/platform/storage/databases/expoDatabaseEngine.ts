import { openDatabaseAsync } from "expo-sqlite"
import { sayingFullDisk } from "../files/fullDisk"
import type { DatabaseEngine } from "./databaseInTurns"

export const openExpoDatabase = async (name: string): Promise<DatabaseEngine> => {
  const connection = await openDatabaseAsync(name)
  return {
    exec: (sql) => sayingFullDisk(connection.execAsync(sql)),
    run: (sql, ...values) => sayingFullDisk(connection.runAsync(sql, [...values])),
    get: (sql, ...values) => connection.getFirstAsync(sql, [...values]),
    all: (sql, ...values) => connection.getAllAsync(sql, [...values]),
    close: () => connection.closeAsync()
  }
}
