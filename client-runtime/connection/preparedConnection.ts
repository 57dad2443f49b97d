import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ConnectionStage } from "./connectionState.ts"
import type { ConnectionTarget } from "./targets.ts"

/** How HTTP requests to a computer are authorized. */
export type HttpAuthorization =
  | { readonly _tag: "Bearer"; readonly token: string }
  | { readonly _tag: "Dpop"; readonly accessToken: string; readonly expiresAtEpochMs: number }

/**
 * All that one attempt needs to reach a computer, made anew for each.
 * `socketUrl` can carry a ticket and `httpAuthorization` a token: neither may reach a log or a trace.
 */
export interface PreparedConnection {
  /** Who the computer proved to be. */
  readonly environmentId: EnvironmentId
  readonly label: string
  readonly httpBaseUrl: string
  readonly socketUrl: string
  /** Null if requests carry the platform's cookies in place of an authorization header. */
  readonly httpAuthorization: HttpAuthorization | null
  readonly target: ConnectionTarget
}

export type ConnectionProgress =
  | { readonly stage: Extract<ConnectionStage, "preparing"> }
  | {
      readonly stage: Exclude<ConnectionStage, "preparing">
      readonly prepared: PreparedConnection
    }
