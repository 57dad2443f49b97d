import * as HttpApiEndpoint from "effect/http-api/HttpApiEndpoint"
import * as HttpApiGroup from "effect/http-api/HttpApiGroup"
import { ThreadId } from "../identifiers.ts"
import { ClientOrchestrationCommand, DispatchResult } from "../orchestration/orchestrationCommands.ts"
import {
  OrchestrationReadModel,
  OrchestrationShellSnapshot,
  OrchestrationThreadDetailSnapshot,
  OrchestrationThreadDetailWindow
} from "../orchestration/orchestrationReadModel.ts"
import { PathSegment } from "../pathSegment.ts"
import { CredentialHeaders, EnvironmentAuthenticatedAuth } from "./environmentHttpAuth.ts"
import {
  EnvironmentInternalError,
  EnvironmentRequestInvalidError,
  EnvironmentResourceNotFoundError,
  EnvironmentScopeRequiredError
} from "./environmentHttpErrors.ts"

export const EnvironmentOrchestrationHttpApi = HttpApiGroup.make("orchestration").add(
  HttpApiEndpoint.get("snapshot", "/api/orchestration/snapshot", {
    headers: CredentialHeaders,
    success: OrchestrationReadModel,
    error: [EnvironmentScopeRequiredError, EnvironmentInternalError]
  }).middleware(EnvironmentAuthenticatedAuth),
  HttpApiEndpoint.get("shellSnapshot", "/api/orchestration/shell", {
    headers: CredentialHeaders,
    success: OrchestrationShellSnapshot,
    error: [EnvironmentScopeRequiredError, EnvironmentInternalError]
  }).middleware(EnvironmentAuthenticatedAuth),
  // The latest turns, or those before the cursor of an earlier page.
  HttpApiEndpoint.get("threadSnapshot", "/api/orchestration/threads/:threadId", {
    headers: CredentialHeaders,
    params: { threadId: PathSegment(ThreadId) },
    query: OrchestrationThreadDetailWindow,
    success: OrchestrationThreadDetailSnapshot,
    error: [EnvironmentScopeRequiredError, EnvironmentResourceNotFoundError, EnvironmentInternalError]
  }).middleware(EnvironmentAuthenticatedAuth),
  HttpApiEndpoint.post("dispatch", "/api/orchestration/dispatch", {
    headers: CredentialHeaders,
    payload: ClientOrchestrationCommand,
    success: DispatchResult,
    error: [EnvironmentRequestInvalidError, EnvironmentScopeRequiredError, EnvironmentInternalError]
  }).middleware(EnvironmentAuthenticatedAuth)
)
