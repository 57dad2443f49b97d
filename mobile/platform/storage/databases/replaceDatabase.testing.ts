import type { ReplaceDatabase } from "./replaceDatabase"

/** Databases in memory have no names. */
export const replaceDatabase: ReplaceDatabase = async () => undefined
