import { useAtomValue } from "@effect/atom-react/Hooks"
import { isReachedSoon } from "@quarnix/client-runtime/connection/presentation"
import * as Atom from "effect/reactivity/Atom"
import { useEffect, useEffectEvent, useRef } from "react"
import { useAccountSession } from "../../account/accountSession"
import { environmentPresentations, isCatalogReadyAtom } from "../../connection/computers/environments"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { useEnvironmentQuery } from "../../connection/useEnvironmentQuery"
import { relayPairingsAtom } from "../../persistence/connections/relayPairings"
import { useIsSeen } from "../../theme/navigation/useIsSeen"
import { type ConnectedComputer, discoverAccountDesktops, withoutConnected } from "./accountDesktops"

/** The computers of an account, by its token, so that no list is shown to another account. */
const accountDesktopsAtom = Atom.family((_token: string) =>
  connectionAtomRuntime.atom(discoverAccountDesktops)
)

const connectedComputersAtom = Atom.make((get) =>
  [...get(environmentPresentations.presentationsAtom)].flatMap(
    ([environmentId, { connection, entry, serverConfig }]): ReadonlyArray<ConnectedComputer> =>
      isReachedSoon(connection)
        ? [
            {
              label: serverConfig?.environment.label ?? entry.target.label,
              deviceId: get(relayPairingsAtom)?.get(environmentId)?.did ?? null
            }
          ]
        : []
  )
).pipe(Atom.withLabel("mobile:connected-computers"))

/** While a computer is busy with another pairing, the list is asked for again: soon at first, and then ever less often. */
const BUSY_AGAIN_MS = 2_000
const SELDOM_MS = 16_000

/**
 * The computers of the user's account that are online, and not connected yet. Asked for again whenever a view begins to
 * show them, or is seen again: meanwhile the user may have switched one on.
 */
export const useDiscoveredDesktops = (enabled: boolean) => {
  const session = useAccountSession()
  const isAsked = enabled && session.phase === "signedIn"
  const { data, isPending, refresh } = useEnvironmentQuery(
    isAsked ? accountDesktopsAtom(session.token) : null
  )
  const connected = useAtomValue(connectedComputersAtom)
  const isCatalogReady = useAtomValue(isCatalogReadyAtom)
  const isSeen = useIsSeen()
  const isShown = isSeen && isAsked
  const desktops = isCatalogReady && data ? withoutConnected(data, connected) : []
  const isAnyBusy = desktops.some(({ busy }) => busy)
  const askAgain = useEffectEvent(() => {
    // The first view that shows them has asked by itself.
    if (!isPending) refresh()
  })
  useEffect(() => {
    if (isShown) askAgain()
  }, [isShown])
  const patience = useRef(BUSY_AGAIN_MS)
  useEffect(() => {
    if (!isShown || !isAnyBusy) {
      patience.current = BUSY_AGAIN_MS
      return
    }
    const timer = setTimeout(() => askAgain(), patience.current)
    patience.current = Math.min(2 * patience.current, SELDOM_MS)
    return () => clearTimeout(timer)
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- each answer starts the wait anew
  }, [isShown, isAnyBusy, data])
  // While one is busy the list is asked for every few seconds, which must not show as loading each time.
  return { desktops, loading: isPending && !isAnyBusy, refresh }
}
