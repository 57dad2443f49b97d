import * as Atom from "effect/reactivity/Atom"
import { useEffect, useEffectEvent } from "react"
import { useAccountSession } from "../../account/accountSession"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { useEnvironmentQuery } from "../../connection/useEnvironmentQuery"
import { useIsSeen } from "../../theme/navigation/useIsSeen"
import { discoverAccountDesktops } from "./accountDesktops"

/** A list of its own for every sign-in: nobody sees another account's computers. */
const accountDesktopsAtom = Atom.family((_token: string) =>
  connectionAtomRuntime.atom(discoverAccountDesktops)
)

/** A computer that another phone is being paired with is soon free again, and so is one whose pairing was just given up. */
const BUSY_AGAIN_MS = 2_000

/**
 * The computers of the user's account that are online. Asked for again whenever a view begins to show them, or is seen
 * again: meanwhile the user may have switched one on.
 */
export const useDiscoveredDesktops = (enabled: boolean) => {
  const session = useAccountSession()
  const isAsked = enabled && session.phase === "signedIn"
  const { data, isPending, refresh } = useEnvironmentQuery(
    isAsked ? accountDesktopsAtom(session.token) : null
  )
  const isShown = useIsSeen() && isAsked
  const isAnyBusy = data?.some(({ busy }) => busy) === true
  const askAgain = useEffectEvent(() => {
    // The first view that shows them has asked by itself.
    if (!isPending) refresh()
  })
  useEffect(() => {
    if (isShown) askAgain()
  }, [isShown])
  useEffect(() => {
    if (!isShown || !isAnyBusy) return
    const timer = setTimeout(() => askAgain(), BUSY_AGAIN_MS)
    return () => clearTimeout(timer)
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- each answer starts the wait anew
  }, [isShown, isAnyBusy, data])
  // While one is busy they are asked for again and again: nobody wants to read that each time.
  return { desktops: data ?? [], loading: isPending && !isAnyBusy, refresh }
}
