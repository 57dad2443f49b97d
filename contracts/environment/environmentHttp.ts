import * as HttpApi from "effect/http-api/HttpApi"
import * as HttpApiEndpoint from "effect/http-api/HttpApiEndpoint"
import * as HttpApiGroup from "effect/http-api/HttpApiGroup"
import {
  PullRequestDiffInput,
  PullRequestDiffResult,
  PullRequestOperationError,
  PullRequestUnavailableError
} from "../sourceControl/pullRequestActions.ts"
import { EnvironmentAuthHttpApi, EnvironmentMetadataHttpApi } from "./environmentAuthHttp.ts"
import { EnvironmentConnectHttpApi } from "./environmentConnectHttp.ts"
import { CredentialHeaders, EnvironmentAuthenticatedAuth } from "./environmentHttpAuth.ts"
import {
  EnvironmentAuthInvalidError,
  EnvironmentInternalError,
  EnvironmentScopeRequiredError
} from "./environmentHttpErrors.ts"
import { EnvironmentOrchestrationHttpApi } from "./environmentOrchestrationHttp.ts"

export const EnvironmentPullRequestsHttpApi = HttpApiGroup.make("pullRequests").add(
  HttpApiEndpoint.post("diff", "/api/pull-requests/diff", {
    headers: CredentialHeaders,
    payload: PullRequestDiffInput,
    success: PullRequestDiffResult,
    error: [
      PullRequestUnavailableError,
      PullRequestOperationError,
      EnvironmentAuthInvalidError,
      EnvironmentScopeRequiredError,
      EnvironmentInternalError
    ]
  }).middleware(EnvironmentAuthenticatedAuth)
)

/**
 * Everything that a computer serves over HTTP, beside its socket. A client that needs a few routes builds itself from
 * their group alone (`HttpApiClient.fromGroup`) and does not load the others.
 */
export const EnvironmentHttpApi = HttpApi.make("environment").add(
  EnvironmentMetadataHttpApi,
  EnvironmentAuthHttpApi,
  EnvironmentOrchestrationHttpApi,
  EnvironmentPullRequestsHttpApi,
  EnvironmentConnectHttpApi
)
