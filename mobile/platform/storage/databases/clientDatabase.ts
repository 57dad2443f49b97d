import { openDatabase, type OpenDatabase } from "./database"

/** The one database of the app. */
const NAME = "veskora-client.db"

let opening: ReturnType<OpenDatabase> | undefined

/** Opens the database while the rest of the app is still being loaded: its engine runs on a thread of its own. */
export const openClientDatabaseEarly = (): void => {
  opening = openDatabase(NAME)
  opening.catch(() => undefined)
}

export const openClientDatabase = (): ReturnType<OpenDatabase> => {
  const opened = opening ?? openDatabase(NAME)
  opening = undefined
  return opened
}
