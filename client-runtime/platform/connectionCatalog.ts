import { ForwardCompatibleArray } from "@quarnix/contracts/schema"
import * as Schema from "effect/Schema"
import { RemoteDpopAccessToken } from "../authorization/remoteDpopAccessToken.ts"
import type { ConnectionRegistration } from "../connection/registrations.ts"
import { ConnectionCredential, ConnectionProfile, PersistedConnectionTarget } from "../connection/targets.ts"

const StoredConnectionCredential = Schema.Struct({
  connectionId: Schema.String,
  credential: ConnectionCredential
})
type StoredConnectionCredential = typeof StoredConnectionCredential.Type

/**
 * Everything that is saved about the computers. It holds tokens, so keep it in secure storage only. An entry that only a
 * later version of the app can read is left out, and the others stay.
 */
export const ConnectionCatalogDocument = Schema.Struct({
  schemaVersion: Schema.Literal(1),
  targets: ForwardCompatibleArray(PersistedConnectionTarget),
  profiles: ForwardCompatibleArray(ConnectionProfile),
  credentials: ForwardCompatibleArray(StoredConnectionCredential),
  remoteDpopTokens: ForwardCompatibleArray(RemoteDpopAccessToken)
})
export type ConnectionCatalogDocument = typeof ConnectionCatalogDocument.Type

export const EMPTY_CONNECTION_CATALOG_DOCUMENT: ConnectionCatalogDocument = Object.freeze({
  schemaVersion: 1,
  targets: [],
  profiles: [],
  credentials: [],
  remoteDpopTokens: []
})

export const removeCatalogValue = <A, Key>(list: ReadonlyArray<A>, keyOf: (value: A) => Key, key: Key) =>
  list.filter((value) => keyOf(value) !== key)

/** The list with `value` at its end, in place of any earlier value with the same key. */
export const replaceCatalogValue = <A, Key>(list: ReadonlyArray<A>, keyOf: (value: A) => Key, value: A) => [
  ...removeCatalogValue(list, keyOf, keyOf(value)),
  value
]

const byEnvironment = (value: { readonly environmentId: string }) => value.environmentId
export const byConnection = (value: { readonly connectionId: string }) => value.connectionId

const withoutConnection = (
  document: ConnectionCatalogDocument,
  target: PersistedConnectionTarget
): ConnectionCatalogDocument => {
  const targets = removeCatalogValue(document.targets, byEnvironment, target.environmentId)
  return "connectionId" in target
    ? {
        ...document,
        targets,
        profiles: removeCatalogValue(document.profiles, byConnection, target.connectionId),
        credentials: removeCatalogValue(document.credentials, byConnection, target.connectionId)
      }
    : { ...document, targets }
}

/** Saves a computer in place of what was saved for it before. Its access token stays: it may still be good. */
export const registerConnectionInCatalog = (
  document: ConnectionCatalogDocument,
  registration: ConnectionRegistration
): ConnectionCatalogDocument => {
  const { target } = registration
  const previous = document.targets.find(({ environmentId }) => environmentId === target.environmentId)
  const cleared = previous === undefined ? document : withoutConnection(document, previous)
  const next = { ...cleared, targets: [...cleared.targets, target] }
  switch (registration._tag) {
    case "RelayConnectionRegistration":
      return next
    case "SshConnectionRegistration":
      return { ...next, profiles: replaceCatalogValue(next.profiles, byConnection, registration.profile) }
    case "BearerConnectionRegistration":
      return {
        ...next,
        profiles: replaceCatalogValue(next.profiles, byConnection, registration.profile),
        credentials: replaceCatalogValue(next.credentials, byConnection, {
          connectionId: registration.target.connectionId,
          credential: registration.credential
        })
      }
  }
}

export const removeConnectionFromCatalog = (
  document: ConnectionCatalogDocument,
  target: PersistedConnectionTarget
): ConnectionCatalogDocument => ({
  ...withoutConnection(document, target),
  remoteDpopTokens: removeCatalogValue(document.remoteDpopTokens, byEnvironment, target.environmentId)
})

export const removeRemoteDpopTokenFromCatalog = (
  document: ConnectionCatalogDocument,
  environmentId: RemoteDpopAccessToken["environmentId"]
): ConnectionCatalogDocument => ({
  ...document,
  remoteDpopTokens: removeCatalogValue(document.remoteDpopTokens, byEnvironment, environmentId)
})

/** Only a computer reached through the relay has such a token: one that was removed meanwhile gets none back. */
export const putRemoteDpopTokenInCatalog = (
  document: ConnectionCatalogDocument,
  token: RemoteDpopAccessToken
): ConnectionCatalogDocument =>
  document.targets.some(
    ({ _tag, environmentId }) => _tag === "RelayConnectionTarget" && environmentId === token.environmentId
  )
    ? { ...document, remoteDpopTokens: replaceCatalogValue(document.remoteDpopTokens, byEnvironment, token) }
    : document
