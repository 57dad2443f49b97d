import { ConnectionTransientError } from "@quarnix/client-runtime/connection/errors"
import {
  ConnectionCatalogDocument,
  EMPTY_CONNECTION_CATALOG_DOCUMENT
} from "@quarnix/client-runtime/platform/connectionCatalog"
import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
import * as Effect from "effect/Effect"
import * as Schema from "effect/Schema"
import * as Semaphore from "effect/Semaphore"
import { MobileSecureStorage } from "../MobileSecureStorage"

export const CONNECTION_CATALOG_KEY = "veskora.connection-catalog.v1"

const StoredDocument = Schema.fromJsonString(Schema.toCodecJson(ConnectionCatalogDocument))

/** The document holds tokens, and a decoding error quotes what it could not read: only its name is passed on. */
const toConnectionError = (error: { readonly _tag: string; readonly message: string }) =>
  new ConnectionTransientError({
    reason: "remote-unavailable",
    detail: `无法处理本地连接目录：${error._tag === "SchemaError" ? error._tag : error.message}`
  })

/**
 * Reads the document once and keeps it. One operation runs at a time, so that no change overwrites another, and a
 * document that could not be read is never overwritten.
 */
export const make = Effect.fn("mobile.connectionStorage.makeCatalogStore")(function* () {
  const storage = yield* MobileSecureStorage
  const permit = yield* Semaphore.make(1)
  let cached: ConnectionCatalogDocument | undefined

  const decode = Effect.fn("mobile.connectionStorage.decodeCatalog")((text: string) =>
    Effect.catch(Schema.decodeEffect(StoredDocument)(text), (error) =>
      Effect.logWarning("Discarding corrupt mobile connection catalog").pipe(
        Effect.annotateLogs({ ...safeErrorLogAttributes(error) }),
        Effect.andThen(storage.removeItem(CONNECTION_CATALOG_KEY)),
        Effect.as(EMPTY_CONNECTION_CATALOG_DOCUMENT)
      )
    )
  )

  const load = Effect.gen(function* () {
    if (cached !== undefined) return cached
    const text = yield* storage.getItem(CONNECTION_CATALOG_KEY)
    cached = text === null || text.trim() === "" ? EMPTY_CONNECTION_CATALOG_DOCUMENT : yield* decode(text)
    return cached
  }).pipe(Effect.withSpan("mobile.connectionStorage.loadCatalog"))

  return {
    read: Effect.mapError(permit.withPermit(load), toConnectionError),
    update: Effect.fn("mobile.connectionStorage.updateCatalog")(
      function* (change: (document: ConnectionCatalogDocument) => ConnectionCatalogDocument) {
        const next = change(yield* load)
        yield* storage.setItem(CONNECTION_CATALOG_KEY, yield* Schema.encodeEffect(StoredDocument)(next))
        cached = next
      },
      permit.withPermit,
      Effect.mapError(toConnectionError)
    )
  }
})
