import { remoteHttpClientLayer } from "@quarnix/client-runtime/authorization/remoteHttpClient"
import * as Layer from "effect/Layer"
import * as ManagedRuntime from "effect/ManagedRuntime"
import * as Socket from "effect/socket/Socket"
import { layer as persistenceLayer } from "./persistenceLayer"

/** What the whole app stands on: storage, HTTP and sockets. Built on first use, and never disposed. */
export const runtime = ManagedRuntime.make(
  Layer.mergeAll(
    persistenceLayer,
    // Looked up at each call, because development tools replace it.
    remoteHttpClientLayer((...request) => fetch(...request)),
    Socket.layerWebSocketConstructorGlobal
  )
)

/** The same services for other layers: everyone shares one instance of each. */
export const runtimeContextLayer = Layer.effectContext(runtime.contextEffect)
