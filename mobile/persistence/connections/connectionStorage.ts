import {
  make as makeTokenStore,
  RemoteDpopAccessTokenStore
} from "@quarnix/client-runtime/authorization/tokenStore"
import {
  ConnectionCredentialStore,
  make as makeCredentialStore
} from "@quarnix/client-runtime/connection/credentialStore"
import type { ConnectionTransientError } from "@quarnix/client-runtime/connection/errors"
import {
  ConnectionProfileStore,
  make as makeProfileStore
} from "@quarnix/client-runtime/connection/profileStore"
import {
  byConnection,
  putRemoteDpopTokenInCatalog,
  registerConnectionInCatalog,
  removeCatalogValue,
  removeConnectionFromCatalog,
  removeRemoteDpopTokenFromCatalog,
  replaceCatalogValue
} from "@quarnix/client-runtime/platform/connectionCatalog"
import {
  ConnectionPersistenceError,
  type ConnectionPersistenceOperation,
  ConnectionRegistrationStore,
  ConnectionTargetStore
} from "@quarnix/client-runtime/platform/persistence"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import { MobileSecureStorage, type MobileSecureStorageError } from "../MobileSecureStorage"
import { make as makeCatalogStore } from "./connectionCatalogStore"
import { notePaired, noteRemoved } from "./removedComputers"

const failing = (operation: ConnectionPersistenceOperation) =>
  Effect.mapError(
    ({ message }: ConnectionTransientError | MobileSecureStorageError) =>
      new ConnectionPersistenceError({ operation, message })
  )

/** The one catalogue of computers, as the five stores that the client runtime asks for. */
export const connectionStorageLayer = Layer.effectContext(
  Effect.gen(function* () {
    const catalog = yield* makeCatalogStore()
    const storage = yield* MobileSecureStorage
    return Context.empty().pipe(
      Context.add(
        ConnectionTargetStore,
        ConnectionTargetStore.of({
          list: catalog.read.pipe(
            Effect.map(({ targets }) => targets),
            failing("list-targets")
          )
        })
      ),
      Context.add(
        ConnectionRegistrationStore,
        ConnectionRegistrationStore.of({
          register: (registration) =>
            notePaired(registration.target.environmentId).pipe(
              Effect.provideService(MobileSecureStorage, storage),
              Effect.andThen(
                catalog.update((document) => registerConnectionInCatalog(document, registration))
              ),
              failing("register-connection")
            ),
          remove: (target) =>
            noteRemoved(target.environmentId).pipe(
              Effect.provideService(MobileSecureStorage, storage),
              Effect.andThen(catalog.update((document) => removeConnectionFromCatalog(document, target))),
              failing("remove-connection")
            )
        })
      ),
      Context.add(
        ConnectionProfileStore,
        makeProfileStore({
          get: (id) =>
            Effect.map(catalog.read, ({ profiles }) =>
              Option.fromUndefinedOr(profiles.find(({ connectionId }) => connectionId === id))
            ),
          put: (profile) =>
            catalog.update((document) => ({
              ...document,
              profiles: replaceCatalogValue(document.profiles, byConnection, profile)
            })),
          remove: (id) =>
            catalog.update((document) => ({
              ...document,
              profiles: removeCatalogValue(document.profiles, byConnection, id)
            }))
        })
      ),
      Context.add(
        ConnectionCredentialStore,
        makeCredentialStore({
          get: (id) =>
            Effect.map(catalog.read, ({ credentials }) =>
              Option.fromUndefinedOr(credentials.find(({ connectionId }) => connectionId === id)?.credential)
            ),
          put: (connectionId, credential) =>
            catalog.update((document) => ({
              ...document,
              credentials: replaceCatalogValue(document.credentials, byConnection, {
                connectionId,
                credential
              })
            })),
          remove: (id) =>
            catalog.update((document) => ({
              ...document,
              credentials: removeCatalogValue(document.credentials, byConnection, id)
            }))
        })
      ),
      Context.add(
        RemoteDpopAccessTokenStore,
        makeTokenStore({
          get: (id) =>
            Effect.map(catalog.read, ({ remoteDpopTokens }) =>
              Option.fromUndefinedOr(remoteDpopTokens.find(({ environmentId }) => environmentId === id))
            ),
          put: (token) => catalog.update((document) => putRemoteDpopTokenInCatalog(document, token)),
          remove: (id) => catalog.update((document) => removeRemoteDpopTokenFromCatalog(document, id))
        })
      )
    )
  })
)
