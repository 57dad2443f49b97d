import { ConnectionBlockedError } from "@quarnix/client-runtime/connection/errors"
import {
  ClientPresentation,
  PrimaryEnvironmentAuth,
  SshEnvironmentGateway
} from "@quarnix/client-runtime/platform/capabilities"
import { PlatformConnectionSource } from "@quarnix/client-runtime/platform/source"
import { AuthStandardClientScopes } from "@quarnix/contracts/environment/authorization"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Stream from "effect/Stream"
import { authClientMetadata } from "../../account/clientMetadata"
import { connectionStorageLayer } from "../../persistence/connections/connectionStorage"
import { appVersion } from "../../platform/device/appVersion"
import { connectivityLayer, wakeupsLayer } from "./deviceEvents"

const sshRefusal = Effect.suspend(
  () => new ConnectionBlockedError({ reason: "unsupported", detail: "SSH 连接只能在电脑版梧岚中使用。" })
)

/** What a phone is and can do, in the terms of the connection graph: no computer of its own, and no SSH. */
export const connectionPlatformLayer = Layer.mergeAll(
  connectionStorageLayer,
  connectivityLayer,
  wakeupsLayer,
  Layer.succeed(PrimaryEnvironmentAuth, { bearerToken: Effect.succeedNone }),
  Layer.sync(ClientPresentation, () => ({
    metadata: authClientMetadata(appVersion()),
    scopes: AuthStandardClientScopes
  })),
  Layer.succeed(SshEnvironmentGateway, {
    provision: () => sshRefusal,
    prepare: () => sshRefusal,
    disconnect: () => Effect.void
  }),
  Layer.succeed(PlatformConnectionSource, { registrations: Stream.empty })
)
