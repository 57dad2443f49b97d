import * as HttpApi from "effect/http-api/HttpApi"
import * as HttpApiEndpoint from "effect/http-api/HttpApiEndpoint"
import * as HttpApiGroup from "effect/http-api/HttpApiGroup"
import * as HttpApiSchema from "effect/http-api/HttpApiSchema"
import * as OpenApi from "effect/http-api/OpenApi"
import * as Schema from "effect/Schema"
import { EnvironmentId, ThreadId } from "../identifiers.ts"
import { PathSegment } from "../pathSegment.ts"
import {
  RelayAgentActivityPublishRequest,
  RelayAgentActivitySnapshotResponse,
  RelayPublishResponse
} from "./agentActivity.ts"
import {
  RelayEnvironmentConnectRequest,
  RelayEnvironmentConnectResponse,
  RelayEnvironmentStatusResponse
} from "./environmentCredentials.ts"
import {
  RelayEnvironmentLinkChallengeRequest,
  RelayEnvironmentLinkChallengeResponse,
  RelayEnvironmentLinkRequest,
  RelayEnvironmentLinkResponse,
  RelayEnvironmentUnlinkParams,
  RelayListEnvironmentsResponse
} from "./environmentLinks.ts"
import {
  RelayDeviceRegistrationRequest,
  RelayDeviceUnregistrationParams,
  RelayListDevicesResponse,
  RelayListDevicesResponseV1,
  RelayLiveActivityRegistrationRequest
} from "./mobileDevices.ts"
import {
  RelayAuthorizationServerMetadata,
  RelayBearerRequestHeaders,
  RelayClientAuth,
  RelayDpopAccessTokenRequest,
  RelayDpopAccessTokenResponse,
  RelayDpopClientAuth,
  RelayDpopProofRequestHeaders,
  RelayDpopRequestHeaders,
  RelayEnvironmentAuth,
  RelayProtectedResourceMetadata
} from "./relayAccess.ts"
import {
  RelayAgentActivityPublishProofExpiredError,
  RelayAgentActivityPublishProofInvalidError,
  RelayAuthInvalidError,
  RelayEnvironmentConnectNotAuthorizedError,
  RelayEnvironmentEndpointTimedOutError,
  RelayEnvironmentEndpointUnavailableError,
  RelayEnvironmentLinkFailedError,
  RelayEnvironmentLinkLimitExceededError,
  RelayEnvironmentLinkProofExpiredError,
  RelayEnvironmentLinkProofInvalidError,
  RelayEnvironmentLinkUnavailableError,
  RelayInternalError
} from "./relayErrors.ts"

export const RelayOkResponse = Schema.Struct({ ok: Schema.Boolean })
export type RelayOkResponse = typeof RelayOkResponse.Type

export const RelayHealthResponse = Schema.Struct({ ok: Schema.Boolean, service: Schema.Literal("relay") })
export type RelayHealthResponse = typeof RelayHealthResponse.Type

const commonErrors = [RelayAuthInvalidError, RelayInternalError] as const

const connectErrors = [
  RelayAuthInvalidError,
  RelayEnvironmentConnectNotAuthorizedError,
  RelayEnvironmentEndpointUnavailableError,
  RelayEnvironmentEndpointTimedOutError,
  RelayInternalError
] as const

const healthGroup = HttpApiGroup.make("health")
  .add(
    HttpApiEndpoint.get("health", "/health", {
      success: RelayHealthResponse,
      error: RelayInternalError
    }).annotate(OpenApi.Summary, "Check relay health")
  )
  .annotate(OpenApi.Description, "Service health and readiness.")

const metadataGroup = HttpApiGroup.make("metadata")
  .add(
    HttpApiEndpoint.get("authorizationServer", "/.well-known/oauth-authorization-server", {
      success: RelayAuthorizationServerMetadata
    }).annotate(OpenApi.Summary, "Read OAuth authorization-server metadata"),
    HttpApiEndpoint.get("protectedResource", "/.well-known/oauth-protected-resource", {
      success: RelayProtectedResourceMetadata
    }).annotate(OpenApi.Summary, "Read OAuth protected-resource metadata")
  )
  .annotate(OpenApi.Description, "OAuth and DPoP discovery metadata.")

// Exported one by one, because a client makes its proof from the method and the address of the route it will call.

export const RelayRegisterDeviceEndpoint = HttpApiEndpoint.post("registerDevice", "/v1/mobile/devices", {
  headers: RelayDpopRequestHeaders,
  payload: RelayDeviceRegistrationRequest,
  success: RelayOkResponse,
  error: commonErrors
}).annotate(OpenApi.Summary, "Register or update a mobile device")

export const RelayRegisterLiveActivityEndpoint = HttpApiEndpoint.post(
  "registerLiveActivity",
  "/v1/mobile/live-activities",
  {
    headers: RelayDpopRequestHeaders,
    payload: RelayLiveActivityRegistrationRequest,
    success: RelayOkResponse,
    error: commonErrors
  }
).annotate(OpenApi.Summary, "Register a Live Activity push token")

export const RelayAgentActivitySnapshotEndpoint = HttpApiEndpoint.get(
  "getAgentActivitySnapshot",
  "/v1/mobile/agent-activity",
  {
    headers: RelayDpopRequestHeaders,
    success: RelayAgentActivitySnapshotResponse,
    error: commonErrors
  }
).annotate(OpenApi.Summary, "Read the current Live Activity aggregate")

export const RelayUnregisterDeviceEndpoint = HttpApiEndpoint.delete(
  "unregisterDevice",
  "/v1/mobile/devices/:deviceId",
  {
    headers: RelayDpopRequestHeaders,
    params: RelayDeviceUnregistrationParams,
    success: RelayOkResponse,
    error: commonErrors
  }
).annotate(OpenApi.Summary, "Unregister a mobile device")

const mobileGroup = HttpApiGroup.make("mobile")
  .add(
    RelayRegisterDeviceEndpoint,
    RelayRegisterLiveActivityEndpoint,
    RelayAgentActivitySnapshotEndpoint,
    RelayUnregisterDeviceEndpoint
  )
  .middleware(RelayDpopClientAuth)
  .annotate(OpenApi.Description, "Mobile push-notification and Live Activity registration.")

const clientGroup = HttpApiGroup.make("client")
  .add(
    HttpApiEndpoint.get("listEnvironments", "/v1/environments", {
      headers: RelayBearerRequestHeaders,
      success: RelayListEnvironmentsResponse,
      error: commonErrors
    }).annotate(OpenApi.Summary, "List linked environments"),
    HttpApiEndpoint.get("listDevices", "/v1/client/devices", {
      headers: RelayBearerRequestHeaders,
      success: RelayListDevicesResponseV1,
      error: commonErrors
    }).annotate(OpenApi.Summary, "List registered iOS devices (legacy clients)"),
    HttpApiEndpoint.get("listDevicesV2", "/v2/client/devices", {
      headers: RelayBearerRequestHeaders,
      success: RelayListDevicesResponse,
      error: commonErrors
    }).annotate(OpenApi.Summary, "List registered mobile devices"),
    HttpApiEndpoint.post("linkEnvironment", "/v1/client/environment-links", {
      headers: RelayBearerRequestHeaders,
      payload: RelayEnvironmentLinkRequest,
      success: RelayEnvironmentLinkResponse,
      error: [
        RelayAuthInvalidError,
        RelayEnvironmentLinkProofExpiredError,
        RelayEnvironmentLinkProofInvalidError,
        RelayEnvironmentLinkUnavailableError,
        RelayEnvironmentLinkLimitExceededError,
        RelayEnvironmentLinkFailedError,
        RelayInternalError
      ]
    }).annotate(OpenApi.Summary, "Link an environment"),
    HttpApiEndpoint.post("createEnvironmentLinkChallenge", "/v1/client/environment-link-challenges", {
      headers: RelayBearerRequestHeaders,
      payload: RelayEnvironmentLinkChallengeRequest,
      success: RelayEnvironmentLinkChallengeResponse,
      error: commonErrors
    }).annotate(OpenApi.Summary, "Create an environment-link challenge"),
    HttpApiEndpoint.delete("unlinkEnvironment", "/v1/client/environment-links/:environmentId", {
      headers: RelayBearerRequestHeaders,
      params: RelayEnvironmentUnlinkParams,
      success: RelayOkResponse,
      error: commonErrors
    }).annotate(OpenApi.Summary, "Unlink an environment"),
    HttpApiEndpoint.delete("releaseEnvironmentTunnel", "/v1/client/environment-links/:environmentId/tunnel", {
      headers: RelayBearerRequestHeaders,
      params: RelayEnvironmentUnlinkParams,
      success: RelayOkResponse,
      error: commonErrors
    })
      .annotate(OpenApi.Summary, "Release an environment's managed tunnel")
      .annotate(
        OpenApi.Description,
        "Deletes the provisioned Cloudflare tunnel while keeping the environment link and its hostname reservation, so a later link re-provisions the tunnel under the same URL. Environments call this when they shut down; Cloudflare bills per provisioned tunnel, so idle tunnels should not outlive their environment."
      )
  )
  .middleware(RelayClientAuth)
  .annotate(OpenApi.Description, "Cloud-user environment links and registered devices.")

export const RelayExchangeDpopAccessTokenEndpoint = HttpApiEndpoint.post(
  "exchangeDpopAccessToken",
  "/v1/client/dpop-token",
  {
    headers: RelayDpopProofRequestHeaders,
    payload: RelayDpopAccessTokenRequest.pipe(HttpApiSchema.asFormUrlEncoded()),
    success: RelayDpopAccessTokenResponse,
    error: commonErrors
  }
)
  .annotate(OpenApi.Summary, "Exchange a Clerk token for a DPoP access token")
  .annotate(
    OpenApi.Description,
    "Bootstrap endpoint. Send the DPoP proof JWT in the dpop header and the Clerk token in subject_token. The returned access token is bound to the proof key."
  )

const tokenGroup = HttpApiGroup.make("token")
  .add(RelayExchangeDpopAccessTokenEndpoint)
  .annotate(OpenApi.Description, "OAuth token exchange for DPoP-bound client access.")

export const RelayConnectEnvironmentEndpoint = HttpApiEndpoint.post(
  "connectEnvironment",
  "/v1/environments/:environmentId/connect",
  {
    headers: RelayDpopRequestHeaders,
    params: { environmentId: PathSegment(EnvironmentId) },
    payload: RelayEnvironmentConnectRequest,
    success: RelayEnvironmentConnectResponse,
    error: connectErrors
  }
).annotate(OpenApi.Summary, "Connect to an environment")

export const RelayGetEnvironmentStatusEndpoint = HttpApiEndpoint.post(
  "getEnvironmentStatus",
  "/v1/environments/:environmentId/status",
  {
    headers: RelayDpopRequestHeaders,
    params: { environmentId: PathSegment(EnvironmentId) },
    success: RelayEnvironmentStatusResponse,
    error: connectErrors
  }
).annotate(OpenApi.Summary, "Check environment status")

const dpopClientGroup = HttpApiGroup.make("dpopClient")
  .add(RelayConnectEnvironmentEndpoint, RelayGetEnvironmentStatusEndpoint)
  .middleware(RelayDpopClientAuth)
  .annotate(OpenApi.Description, "DPoP-authenticated client access to linked environments.")

const serverGroup = HttpApiGroup.make("server")
  .add(
    HttpApiEndpoint.post(
      "publishAgentActivity",
      "/v1/environments/:environmentId/threads/:threadId/agent-activity",
      {
        params: { environmentId: PathSegment(EnvironmentId), threadId: PathSegment(ThreadId) },
        payload: RelayAgentActivityPublishRequest,
        success: RelayPublishResponse,
        error: [
          RelayAuthInvalidError,
          RelayAgentActivityPublishProofExpiredError,
          RelayAgentActivityPublishProofInvalidError,
          RelayInternalError
        ]
      }
    ).annotate(OpenApi.Summary, "Publish agent activity")
  )
  .middleware(RelayEnvironmentAuth)
  .annotate(OpenApi.Description, "Environment-authenticated activity publication.")

export const RelayApi = HttpApi.make("RelayApi")
  .add(healthGroup, metadataGroup, mobileGroup, clientGroup, tokenGroup, dpopClientGroup, serverGroup)
  .annotateMerge(
    OpenApi.annotations({
      title: "Orvel Code Relay API",
      version: "1.0.0",
      description:
        "Control-plane API for linking Orvel environments, connecting authorized clients, and publishing agent activity."
    })
  )
