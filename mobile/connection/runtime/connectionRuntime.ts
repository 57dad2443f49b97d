import { layerWithOptions } from "@quarnix/client-runtime/connection/application"
import { shellSnapshotLoaderLayer } from "@quarnix/client-runtime/state/shell/shellSnapshotHttp"
import { threadSnapshotLoaderLayer } from "@quarnix/client-runtime/state/threads/threadSnapshotHttp"
import * as Layer from "effect/Layer"
import { mobileDeviceRegistrationLayer } from "../../account/device/deviceRegistrationLayer"
import { runtimeContextLayer } from "../../persistence/runtime"
import { areComputersOpenAtom } from "../computers/computersAccess"
import { relayAuthorizationLayer, relaySocketsLayer, replacementLatchLayer } from "../relay/relayLayers"
import {
  mobileBackgroundActivityObserverLayer,
  mobileBackgroundActivityReporterLayer
} from "./backgroundActivity"
import { connectionPlatformLayer } from "./connectionPlatform"
import { environmentOwnedDataCleanupLayer } from "./ownedDataCleanup"
import { runtimeWhile } from "./runtimeWhile"

const base = Layer.mergeAll(
  connectionPlatformLayer,
  mobileBackgroundActivityObserverLayer,
  relaySocketsLayer,
  replacementLatchLayer,
  environmentOwnedDataCleanupLayer
).pipe(Layer.provideMerge(runtimeContextLayer))

const connections = layerWithOptions({}).pipe(Layer.provideMerge(relayAuthorizationLayer))

const snapshotLoaders = Layer.merge(shellSnapshotLoaderLayer, threadSnapshotLoaderLayer)

/**
 * The connections to all computers. Every cell and command of a computer runs on it; the first that is read brings it
 * up, and with it one supervisor for each saved computer. It ends when their owner signs out.
 */
export const connectionAtomRuntime = runtimeWhile(
  areComputersOpenAtom,
  Layer.merge(mobileBackgroundActivityReporterLayer, mobileDeviceRegistrationLayer).pipe(
    Layer.provideMerge(snapshotLoaders),
    Layer.provideMerge(connections),
    Layer.provideMerge(base)
  )
)
