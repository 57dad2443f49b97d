import { directLayer } from "@quarnix/client-runtime/authorization/remoteEnvironmentAuthorization"
import { layerWithOptions } from "@quarnix/client-runtime/connection/application"
import { shellSnapshotLoaderLayer } from "@quarnix/client-runtime/state/shell/shellSnapshotHttp"
import { threadSnapshotLoaderLayer } from "@quarnix/client-runtime/state/threads/threadSnapshotHttp"
import * as Layer from "effect/Layer"
import * as Atom from "effect/reactivity/Atom"
import { mobileDeviceRegistrationLayer } from "../../account/deviceRegistrationLayer"
import { removeDeviceRegistration } from "../../account/deviceRegistrationTable"
import { reconnectAfterSignInLayer } from "../../account/reconnectAfterSignIn"
import { runtimeContextLayer } from "../../persistence/runtime"
import {
  mobileBackgroundActivityObserverLayer,
  mobileBackgroundActivityReporterLayer
} from "./backgroundActivity"
import { connectionPlatformLayer } from "./connectionPlatform"
import { environmentOwnedDataCleanupLayer } from "./ownedDataCleanup"

const base = Layer.mergeAll(
  connectionPlatformLayer,
  mobileBackgroundActivityObserverLayer,
  environmentOwnedDataCleanupLayer([removeDeviceRegistration])
).pipe(Layer.provideMerge(runtimeContextLayer))

const connections = layerWithOptions({}).pipe(Layer.provideMerge(directLayer))

const snapshotLoaders = Layer.merge(shellSnapshotLoaderLayer, threadSnapshotLoaderLayer)

/**
 * The connections to all computers. Every cell and command of a computer runs on it; the first that is read brings it
 * up, and with it one supervisor for each saved computer.
 */
export const connectionAtomRuntime = Atom.runtime(
  Layer.mergeAll(
    mobileBackgroundActivityReporterLayer,
    mobileDeviceRegistrationLayer,
    reconnectAfterSignInLayer
  ).pipe(Layer.provideMerge(snapshotLoaders), Layer.provideMerge(connections), Layer.provideMerge(base))
)
