import * as Schema from "effect/Schema"
import { DpopFailureReason } from "../clients.ts"
import { TrimmedNonEmptyString } from "../schema.ts"
import { AuthEnvironmentScope } from "./authorization.ts"

// Several of these share a status: a client reads the status first, then the tag of the body.

export const EnvironmentRequestInvalidReason = Schema.Literals([
  "invalid_scope",
  "scope_not_granted",
  "invalid_command"
])
export type EnvironmentRequestInvalidReason = typeof EnvironmentRequestInvalidReason.Type

export class EnvironmentRequestInvalidError extends Schema.TaggedError<EnvironmentRequestInvalidError>()(
  "EnvironmentRequestInvalidError",
  {
    code: Schema.tag("invalid_request"),
    reason: EnvironmentRequestInvalidReason,
    /** Ties the answer to the computer's own trace of the request. */
    traceId: TrimmedNonEmptyString
  },
  { httpApiStatus: 400 }
) {
  override get message() {
    return `The environment rejected the request (${this.reason}).`
  }
}

export const EnvironmentAuthInvalidReason = Schema.Literals(["missing_credential", "invalid_credential"])
export type EnvironmentAuthInvalidReason = typeof EnvironmentAuthInvalidReason.Type

export class EnvironmentAuthInvalidError extends Schema.TaggedError<EnvironmentAuthInvalidError>()(
  "EnvironmentAuthInvalidError",
  {
    code: Schema.tag("auth_invalid"),
    reason: EnvironmentAuthInvalidReason,
    dpopFailureReason: Schema.optionalKey(DpopFailureReason),
    traceId: TrimmedNonEmptyString
  },
  { httpApiStatus: 401 }
) {
  override get message() {
    return `The environment rejected this client's credentials (${this.reason}).`
  }
}

export class EnvironmentScopeRequiredError extends Schema.TaggedError<EnvironmentScopeRequiredError>()(
  "EnvironmentScopeRequiredError",
  {
    code: Schema.tag("insufficient_scope"),
    requiredScope: AuthEnvironmentScope,
    traceId: TrimmedNonEmptyString
  },
  { httpApiStatus: 403 }
) {
  override get message() {
    return `This request needs the ${this.requiredScope} scope, which this client does not have.`
  }
}

export const EnvironmentOperationForbiddenReason = Schema.Literals(["current_session_revoke_not_allowed"])
export type EnvironmentOperationForbiddenReason = typeof EnvironmentOperationForbiddenReason.Type

export class EnvironmentOperationForbiddenError extends Schema.TaggedError<EnvironmentOperationForbiddenError>()(
  "EnvironmentOperationForbiddenError",
  {
    code: Schema.tag("operation_forbidden"),
    reason: EnvironmentOperationForbiddenReason,
    traceId: TrimmedNonEmptyString
  },
  { httpApiStatus: 403 }
) {
  override get message() {
    return `The environment refused this operation (${this.reason}).`
  }
}

export const EnvironmentResourceNotFoundReason = Schema.Literals(["thread_not_found"])
export type EnvironmentResourceNotFoundReason = typeof EnvironmentResourceNotFoundReason.Type

export class EnvironmentResourceNotFoundError extends Schema.TaggedError<EnvironmentResourceNotFoundError>()(
  "EnvironmentResourceNotFoundError",
  {
    code: Schema.tag("not_found"),
    reason: EnvironmentResourceNotFoundReason,
    traceId: TrimmedNonEmptyString
  },
  { httpApiStatus: 404 }
) {
  override get message() {
    return `The environment could not find what this request named (${this.reason}).`
  }
}

/** The step that failed on the computer. */
export const EnvironmentInternalErrorReason = Schema.Literals([
  "bootstrap_validation_failed",
  "browser_session_issuance_failed",
  "browser_session_cookie_failed",
  "access_token_issuance_failed",
  "websocket_ticket_issuance_failed",
  "pairing_credential_issuance_failed",
  "pairing_links_load_failed",
  "pairing_link_revoke_failed",
  "client_sessions_load_failed",
  "client_session_revoke_failed",
  "orchestration_snapshot_failed",
  "orchestration_thread_snapshot_failed",
  "orchestration_dispatch_failed",
  "internal_error"
])
export type EnvironmentInternalErrorReason = typeof EnvironmentInternalErrorReason.Type

export class EnvironmentInternalError extends Schema.TaggedError<EnvironmentInternalError>()(
  "EnvironmentInternalError",
  {
    code: Schema.tag("internal_error"),
    reason: EnvironmentInternalErrorReason,
    traceId: TrimmedNonEmptyString
  },
  { httpApiStatus: 500 }
) {
  override get message() {
    return `The environment failed to answer this request (${this.reason}).`
  }
}

/** The errors that a computer itself answers. Any other failure happened on the way to the computer. */
export const EnvironmentHttpCommonError = Schema.Union([
  EnvironmentRequestInvalidError,
  EnvironmentAuthInvalidError,
  EnvironmentScopeRequiredError,
  EnvironmentOperationForbiddenError,
  EnvironmentResourceNotFoundError,
  EnvironmentInternalError
])
export type EnvironmentHttpCommonError = typeof EnvironmentHttpCommonError.Type
