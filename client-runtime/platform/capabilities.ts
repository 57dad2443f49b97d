import type { DesktopSshEnvironmentTarget } from "@quarnix/contracts/desktop/sshEnvironmentTarget"
import type { AuthClientPresentationMetadata } from "@quarnix/contracts/environment/authorization"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Context from "effect/Context"
import type * as Effect from "effect/Effect"
import type * as Option from "effect/Option"
import type { ConnectionError } from "../connection/errors.ts"

/** How this client describes itself to a computer, and which rights it asks for. */
export class ClientPresentation extends Context.Service<
  ClientPresentation,
  {
    readonly metadata: AuthClientPresentationMetadata
    readonly scopes: ReadonlyArray<string>
  }
>()("@quarnix/client-runtime/platform/capabilities/ClientPresentation") {}

export class PrimaryEnvironmentAuth extends Context.Service<
  PrimaryEnvironmentAuth,
  { readonly bearerToken: Effect.Effect<Option.Option<string>, ConnectionError> }
>()("@quarnix/client-runtime/platform/capabilities/PrimaryEnvironmentAuth") {}

interface SshBootstrap {
  readonly target: DesktopSshEnvironmentTarget
  readonly httpBaseUrl: string
  readonly wsBaseUrl: string
}

export class SshEnvironmentGateway extends Context.Service<
  SshEnvironmentGateway,
  {
    /** Sets a computer up when the user adds it. */
    readonly provision: (
      target: DesktopSshEnvironmentTarget
    ) => Effect.Effect<
      { readonly environmentId: EnvironmentId; readonly label: string; readonly bootstrap: SshBootstrap },
      ConnectionError
    >
    /** Readies the tunnel for one connection attempt. */
    readonly prepare: (request: {
      readonly connectionId: string
      readonly expectedEnvironmentId: EnvironmentId
      readonly target: DesktopSshEnvironmentTarget
    }) => Effect.Effect<{ readonly bootstrap: SshBootstrap; readonly bearerToken: string }, ConnectionError>
    readonly disconnect: (target: DesktopSshEnvironmentTarget) => Effect.Effect<void, ConnectionError>
  }
>()("@quarnix/client-runtime/platform/capabilities/SshEnvironmentGateway") {}
