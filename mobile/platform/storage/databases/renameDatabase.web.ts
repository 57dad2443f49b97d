import type { RenameDatabase } from "./renameDatabase"

/** Names changed before there was an app for browsers. */
export const renameDatabase: RenameDatabase = async () => undefined
