import { ConnectionCatalogDocument } from "@quarnix/client-runtime/platform/connectionCatalog"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"

// One entry that cannot be read, because it is damaged or of a later version, does not cost the user all other computers.

const { credentials, profiles, remoteDpopTokens, targets } = ConnectionCatalogDocument.fields

const asStored = Schema.fromJsonString(Schema.Record(Schema.String, Schema.Unknown))

interface ReadCatalog {
  readonly document: ConnectionCatalogDocument
  /** True if something about a computer could not be read. Access tokens don't count: they are asked for anew. */
  readonly isDamaged: boolean
}

export const readCatalog = (text: string): ReadCatalog => {
  const stored = Option.getOrElse(
    Schema.decodeUnknownOption(asStored)(text),
    () => ({}) as Record<string, unknown>
  )
  const list = <Item>(name: string, schema: Schema.Codec<ReadonlyArray<Item>, unknown>) =>
    Option.getOrElse(Schema.decodeUnknownOption(Schema.toCodecJson(schema))(stored[name]), () => [])
  const document: ConnectionCatalogDocument = {
    schemaVersion: 1,
    targets: list("targets", targets),
    profiles: list("profiles", profiles),
    credentials: list("credentials", credentials),
    remoteDpopTokens: list("remoteDpopTokens", remoteDpopTokens)
  }
  const isWhole = (name: "credentials" | "profiles" | "targets") => {
    const all = stored[name]
    return Array.isArray(all) && all.length === document[name].length
  }
  return { document, isDamaged: !(isWhole("targets") && isWhole("profiles") && isWhole("credentials")) }
}
