import { logFailure } from "@quarnix/shared/logFailure"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import type { CacheEntry } from "./cacheEntry"
import type { ClientCacheKind } from "./clientCacheKind"

// Older versions cached each record as a file of its own. They are moved into the database once.

export interface CacheRecord extends CacheEntry {
  readonly environmentId: string
}

/** What the files of each directory hold. If two records have the same key, the one of the earlier directory counts. */
const DIRECTORIES = {
  "connection-shell-snapshots": { kind: "shell", key: () => "snapshot" },
  "shell-snapshots": { kind: "shell", key: () => "snapshot" },
  "connection-thread-snapshots": { kind: "thread", key: ({ threadId }) => threadId },
  "connection-server-configs": { kind: "server-config", key: () => "config" },
  "connection-vcs-refs": { kind: "vcs-refs", key: ({ cwd }) => cwd }
} as const satisfies Record<
  string,
  { readonly kind: ClientCacheKind; readonly key: (record: Record<string, unknown>) => unknown }
>

const parseObject = (text: string): Record<string, unknown> | undefined => {
  try {
    const value: unknown = JSON.parse(text)
    return typeof value === "object" && value !== null ? (value as Record<string, unknown>) : undefined
  } catch {
    return undefined
  }
}

const decodeLegacyCacheRecord = (directory: string, text: string): CacheRecord | undefined => {
  const layout = Object.hasOwn(DIRECTORIES, directory)
    ? DIRECTORIES[directory as keyof typeof DIRECTORIES]
    : undefined
  const record = parseObject(text)
  if (layout === undefined || record === undefined) return undefined
  const { environmentId, schemaVersion } = record
  const cacheKey = layout.key(record)
  return typeof environmentId === "string" &&
    typeof schemaVersion === "number" &&
    typeof cacheKey === "string"
    ? { environmentId, kind: layout.kind, cacheKey, schemaVersion, payload: text }
    : undefined
}

const filesBelow = async (directory: FilePath): Promise<ReadonlyArray<FilePath>> => {
  const found: Array<FilePath> = []
  for (const { isDirectory, name } of await files.list(directory)) {
    const path: FilePath = `${directory}/${name}`
    found.push(...(isDirectory ? await filesBelow(path) : [path]))
  }
  return found
}

/** Hands over every readable record, then deletes its directory. False if a directory is to be tried again. */
export const moveLegacyCacheFiles = async (
  insert: (record: CacheRecord) => Promise<void>
): Promise<boolean> => {
  let complete = true
  for (const name of Object.keys(DIRECTORIES)) {
    const directory: FilePath = `document/${name}`
    try {
      for (const path of await filesBelow(directory)) {
        const record = decodeLegacyCacheRecord(name, (await files.readText(path)) ?? "")
        if (record !== undefined) await insert(record)
      }
      await files.remove(directory)
    } catch (error) {
      logFailure(`[mobile-database] could not migrate legacy cache ${name}`, error)
      complete = false
    }
  }
  return complete
}
