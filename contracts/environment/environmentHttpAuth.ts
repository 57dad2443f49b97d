import * as Context from "effect/Context"
import * as HttpApiMiddleware from "effect/http-api/HttpApiMiddleware"
import * as Schema from "effect/Schema"
import type { AuthSessionId } from "../identifiers.ts"
import type { AuthEnvironmentScopes, ServerAuthSessionMethod } from "./authorization.ts"
import { EnvironmentAuthInvalidError, EnvironmentInternalError } from "./environmentHttpErrors.ts"

/** A one-time proof that the caller holds the key to which a token is bound (RFC 9449). */
export const DpopProofHeader = { dpop: Schema.optionalKey(Schema.String) }

/** `authorization` is "Bearer" or "DPoP", one space and the token. Clients attach both to each call themselves. */
export const CredentialHeaders = { authorization: Schema.optionalKey(Schema.String), ...DpopProofHeader }

/** The caller, as the handlers of a guarded route see it. */
export class EnvironmentAuthenticatedPrincipal extends Context.Service<
  EnvironmentAuthenticatedPrincipal,
  {
    readonly sessionId: AuthSessionId
    readonly subject: string
    readonly scopes: AuthEnvironmentScopes
    readonly method: ServerAuthSessionMethod
  }
>()("@quarnix/contracts/environmentHttp/EnvironmentAuthenticatedPrincipal") {}

/** Runs on the computer before every guarded route. A browser may present its session cookie instead of a header. */
export class EnvironmentAuthenticatedAuth extends HttpApiMiddleware.Service<
  EnvironmentAuthenticatedAuth,
  { provides: EnvironmentAuthenticatedPrincipal }
>()("@quarnix/contracts/environmentHttp/EnvironmentAuthenticatedAuth", {
  error: [EnvironmentAuthInvalidError, EnvironmentInternalError]
}) {}
