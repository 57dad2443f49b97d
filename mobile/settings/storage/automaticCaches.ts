import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { clearAttachmentChunkCache } from "../../connection/assets/assetUrlAttachments"
import { forgetLocalCopies } from "../../markdown/media/localCopy"
import { ClientCacheKind, PAPER_KINDS } from "../../persistence/database/clientCacheKind"
import { MobileDatabase } from "../../persistence/database/MobileDatabase"
import { forgetOffered } from "../../platform/storage/files/offeredFiles"

// What the app has stored by itself because the user looked at it, and can fetch again. The user's papers are not part of it.

const AUTOMATIC: ReadonlyArray<ClientCacheKind> = ClientCacheKind.literals.filter(
  (kind) => !PAPER_KINDS.includes(kind)
)

interface ComputerCache {
  readonly environmentId: EnvironmentId
  readonly recordCount: number
  readonly payloadBytes: number
}

export interface ClientCacheSummary extends Omit<ComputerCache, "environmentId"> {
  /** The computers of which something is stored. */
  readonly environments: ReadonlyArray<ComputerCache>
}

const add = <Sum extends Omit<ComputerCache, "environmentId">>(
  sum: Sum,
  { payloadBytes, recordCount }: Omit<ComputerCache, "environmentId">
): Sum => ({
  ...sum,
  recordCount: sum.recordCount + recordCount,
  payloadBytes: sum.payloadBytes + payloadBytes
})

export const inspectAutomaticCaches = Effect.gen(function* () {
  const database = yield* MobileDatabase
  const kinds = (yield* database.inspectCaches).filter(({ kind }) => AUTOMATIC.includes(kind))
  const computers = new Map<string, ComputerCache>()
  for (const kind of kinds) {
    const environmentId = kind.environmentId as EnvironmentId
    const sum = computers.get(environmentId) ?? { environmentId, recordCount: 0, payloadBytes: 0 }
    computers.set(environmentId, add(sum, kind))
  }
  const environments = [...computers.values()]
  return environments.reduce<ClientCacheSummary>(add, { recordCount: 0, payloadBytes: 0, environments })
})

const removeFiles = async (environmentId: EnvironmentId | undefined): Promise<void> => {
  await clearAttachmentChunkCache(environmentId)
  await forgetLocalCopies(environmentId)
  if (environmentId === undefined) await forgetOffered()
}

/**
 * Clears the caches of one computer, or of all. The files go first: as long as rows are left, the page shows that there is
 * something to clear.
 */
export const clearAutomaticClientCaches = Effect.fn("settings.clearAutomaticClientCaches")(function* (
  environmentId?: EnvironmentId
) {
  yield* Effect.tryPromise(() => removeFiles(environmentId))
  const database = yield* MobileDatabase
  yield* database.clearCacheKinds(AUTOMATIC, environmentId)
})
