import type { RenameDatabase } from "./renameDatabase"

/** Databases in memory have no names. */
export const renameDatabase: RenameDatabase = async () => undefined
