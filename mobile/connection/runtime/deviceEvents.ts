import type { NetworkStatus } from "@quarnix/client-runtime/connection/connectionState"
import * as Connectivity from "@quarnix/client-runtime/connection/connectivity"
import * as Wakeups from "@quarnix/client-runtime/connection/wakeups"
import * as Effect from "effect/Effect"
import * as Queue from "effect/Queue"
import * as Stream from "effect/Stream"
import { appState } from "../../platform/device/appState"
import { network, type NetworkState } from "../../platform/device/network"
import {
  mobileApplicationActiveWakeup,
  rememberedNetworkType,
  shouldProbeOnNetworkTypeChange
} from "./wakeupRules"

const statusOf = ({ isConnected }: NetworkState): NetworkStatus => {
  if (isConnected === null) return "unknown"
  return isConnected ? "online" : "offline"
}

/** A stream of what listeners report. `listen` gives back what removes them. */
const listening = <A>(listen: (emit: (value: A) => void) => () => void): Stream.Stream<A> =>
  Stream.callback<A>((queue) =>
    Effect.acquireRelease(
      Effect.sync(() => listen((value) => Queue.offerUnsafe(queue, value))),
      (remove) => Effect.sync(remove)
    )
  )

const all =
  (...removals: ReadonlyArray<() => void>) =>
  () => {
    for (const remove of removals) remove()
  }

/**
 * The network is looked at again whenever a change may have been missed: between the reading of `status` and the first
 * listener, and while the phone slept.
 */
export const connectivityLayer = Connectivity.layer({
  status: Effect.promise(() => network.state().then(statusOf, (): NetworkStatus => "unknown")),
  changes: listening<NetworkStatus>((emit) => {
    const look = () => {
      network.state().then(
        (now) => emit(statusOf(now)),
        () => undefined
      )
    }
    look()
    return all(
      network.subscribe((state) => emit(statusOf(state))),
      appState.subscribe((state) => {
        if (state === "active") look()
      })
    )
  })
})

export const wakeupsLayer = Wakeups.layer({
  changes: listening((emit) => {
    let backgroundedAt = appState.current() === "background" ? Date.now() : null
    let lastType: NetworkState["type"] = null
    network.state().then(
      (state) => (lastType ??= rememberedNetworkType(null, state)),
      () => undefined
    )
    return all(
      appState.subscribe((state) => {
        if (state === "background") backgroundedAt = Date.now()
        if (state !== "active") return
        emit(mobileApplicationActiveWakeup(backgroundedAt, Date.now()))
        backgroundedAt = null
      }),
      network.subscribe((state) => {
        if (shouldProbeOnNetworkTypeChange(lastType, state)) emit("application-active-probe")
        lastType = rememberedNetworkType(lastType, state)
      })
    )
  })
})
