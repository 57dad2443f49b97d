import { fetchRemoteEnvironmentDescriptor } from "@quarnix/client-runtime/authorization/remoteRequests"
import type { PreparedConnection } from "@quarnix/client-runtime/connection/preparedConnection"
import { EnvironmentSupervisor } from "@quarnix/client-runtime/connection/supervisor"
import { isRelayOnlyBackendOrigin, relayOnlyOriginOf } from "@quarnix/client-runtime/relay/relayPairing"
import { createEnvironmentCommand } from "@quarnix/client-runtime/state/environmentCells"
import { runsThroughRelay } from "@quarnix/client-runtime/state/environmentHttp"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { environmentSession } from "../environmentCatalog"
import { connectionAtomRuntime } from "../runtime/connectionRuntime"

/**
 * How long a computer has to say who it is. In the same network, it answers at once. A phone on which the app is just starting
 * may notice that later.
 */
const ANSWERS_WITHIN_MS = 4_000

/** For this long after the last view of its files, a computer is not asked again unless the connection changes. */
const IDLE_MS = 300_000

/**
 * Stands for the computer's address while the phone is not in its network. It looks like that of a computer without an address of
 * its own.
 */
export const ELSEWHERE = relayOnlyOriginOf(new Uint8Array(16))

/**
 * A computer serves its files at its own address, also if all else goes over the relay. The phone may then be in another network,
 * where nobody has that address, or somebody else. So the computer first has to say who it is.
 */
const findOrigin = (prepared: PreparedConnection) => {
  const { environmentId, httpBaseUrl } = prepared
  // A direct connection has already asked the computer who it is.
  if (!runsThroughRelay(prepared) || isRelayOnlyBackendOrigin(httpBaseUrl)) return Effect.succeed(httpBaseUrl)
  return fetchRemoteEnvironmentDescriptor({ httpBaseUrl, timeoutMs: ANSWERS_WITHIN_MS }).pipe(
    Effect.map((found) => (found.environmentId === environmentId ? httpBaseUrl : ELSEWHERE)),
    Effect.orElseSucceed(() => ELSEWHERE)
  )
}

/**
 * Where a computer serves its files, for work that no screen watches: a cell that nobody follows knows nothing yet when it
 * is read. Null if the computer is not connected.
 */
export const findFileOrigin = createEnvironmentCommand(connectionAtomRuntime, {
  label: "environment-data:assets:find-origin",
  execute: () =>
    Effect.gen(function* () {
      const prepared = yield* SubscriptionRef.get((yield* EnvironmentSupervisor).prepared)
      return Option.isNone(prepared) ? null : yield* findOrigin(prepared.value)
    })
})

/** Where a computer serves its files. Null while that is not known, and while it is not connected. */
export const fileOriginAtom = Atom.family((environmentId: EnvironmentId) => {
  const foundAtom = connectionAtomRuntime
    .atom((get) => {
      const prepared = get(environmentSession.preparedConnectionValueAtom(environmentId))
      return prepared === null ? Effect.succeed(null) : findOrigin(prepared)
    })
    .pipe(Atom.setIdleTTL(IDLE_MS))
  return Atom.make((get): string | null => {
    const found = get(foundAtom)
    // While the computer is asked again, the last answer may be that of another network.
    return AsyncResult.isSuccess(found) && !found.waiting ? found.value : null
  }).pipe(Atom.withLabel(`environment-data:assets:origin:${environmentId}`))
})
