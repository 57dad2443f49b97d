import { ConnectionTransientError } from "@quarnix/client-runtime/connection/errors"
import { ConnectionCatalogDocument } from "@quarnix/client-runtime/platform/connectionCatalog"
import * as Effect from "effect/Effect"
import * as Schema from "effect/Schema"
import * as Semaphore from "effect/Semaphore"
import { showAlert } from "../../platform/screen/alerts"
import type { FilePath } from "../../platform/storage/files/filePath"
import { MobileSecureStorage } from "../MobileSecureStorage"
import { keepCopyOnDisk, readCopyOnDisk } from "./copyOnDisk"
import { readCatalog } from "./readCatalog"

export const CONNECTION_CATALOG_KEY = "veskora.connection-catalog.v1"

/**
 * Holds the list without anything secret, outside of the keystore. By this list, a lawyer finds on a new phone what is stored of her
 * computers, before she has paired them again.
 */
const COPY: FilePath = "document/computers.json"

const StoredDocument = Schema.fromJsonString(Schema.toCodecJson(ConnectionCatalogDocument))

/** The document holds tokens, and a decoding error quotes what it could not read: only its name is passed on. */
const toConnectionError = (error: { readonly _tag: string; readonly message: string }) =>
  new ConnectionTransientError({
    reason: "remote-unavailable",
    detail: `无法处理本地连接目录：${error._tag === "SchemaError" ? error._tag : error.message}`
  })

const keepCopy = (document: ConnectionCatalogDocument): void =>
  void keepCopyOnDisk(
    COPY,
    Schema.encodeSync(StoredDocument)({ ...document, credentials: [], remoteDpopTokens: [] })
  )

const readCopy = Effect.map(readCopyOnDisk(COPY), (text) => readCatalog(text ?? "").document)

/** Both lists in one. Of an item that stands in both, the listed form counts. */
const joined = <Item>(
  copied: ReadonlyArray<Item>,
  listed: ReadonlyArray<Item>,
  idOf: (item: Item) => string
) => [...new Map([...copied, ...listed].map((item) => [idOf(item), item])).values()]

/**
 * Reads the document once and keeps it. One operation runs at a time, so that no change overwrites another, and a
 * document that could not be read is never overwritten.
 */
export const make = Effect.fn("mobile.connectionStorage.makeCatalogStore")(function* () {
  const storage = yield* MobileSecureStorage
  const permit = yield* Semaphore.make(1)
  let cached: ConnectionCatalogDocument | undefined

  /** The copy completes a damaged document, and the user is told once. */
  const decode = Effect.fn("mobile.connectionStorage.decodeCatalog")(function* (text: string) {
    const { document, isDamaged } = readCatalog(text)
    if (!isDamaged) return document
    const copy = yield* readCopy
    const completed = {
      ...document,
      targets: joined(copy.targets, document.targets, ({ environmentId }) => environmentId),
      profiles: joined(copy.profiles, document.profiles, ({ connectionId }) => connectionId)
    }
    yield* Effect.logWarning("Completing a damaged mobile connection catalog")
    yield* storage.setItem(CONNECTION_CATALOG_KEY, yield* Schema.encodeEffect(StoredDocument)(completed))
    yield* Effect.sync(() =>
      showAlert(
        "可能有电脑要重新添加",
        "手机上存的电脑列表有一部分读不出来。哪台不见了或者连不上，就重新添加哪台；案卷都在电脑上，存到手机的材料也还在。"
      )
    )
    return completed
  })

  const load = Effect.gen(function* () {
    if (cached !== undefined) return cached
    const text = yield* storage.getItem(CONNECTION_CATALOG_KEY)
    const isMissing = text === null || text.trim() === ""
    cached = isMissing ? yield* readCopy : yield* decode(text)
    // Earlier versions kept none.
    if (!isMissing) keepCopy(cached)
    return cached
  }).pipe(Effect.withSpan("mobile.connectionStorage.loadCatalog"))

  return {
    read: Effect.mapError(permit.withPermit(load), toConnectionError),
    update: Effect.fn("mobile.connectionStorage.updateCatalog")(
      function* (change: (document: ConnectionCatalogDocument) => ConnectionCatalogDocument) {
        const next = change(yield* load)
        yield* storage.setItem(CONNECTION_CATALOG_KEY, yield* Schema.encodeEffect(StoredDocument)(next))
        cached = next
        keepCopy(next)
      },
      permit.withPermit,
      Effect.mapError(toConnectionError)
    )
  }
})
