import { remoteHttpClientLayer } from "@quarnix/client-runtime/authorization/remoteHttpClient"
import * as SecureRandom from "effect/crypto/SecureRandom"
import * as Layer from "effect/Layer"
import * as ManagedRuntime from "effect/ManagedRuntime"
import * as Socket from "effect/socket/Socket"
import { randomBytes } from "../platform/device/random"
import { layer as persistenceLayer } from "./persistenceLayer"

/** What the whole app stands on: storage, random numbers, HTTP and sockets. Built on first use, and never disposed. */
export const runtime = ManagedRuntime.make(
  Layer.mergeAll(
    persistenceLayer,
    Layer.succeed(SecureRandom.SecureRandom, SecureRandom.make(randomBytes)),
    // `fetch` is looked up at each call, because development tools replace it.
    remoteHttpClientLayer((...request) => fetch(...request)),
    Socket.layerWebSocketConstructorGlobal
  )
)

/** The services of `runtime` for other layers: everyone shares one instance of each. */
export const runtimeContextLayer = Layer.effectContext(runtime.contextEffect)
