import * as Atom from "effect/reactivity/Atom"
import { useAccountSession } from "../../account/accountSession"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { useEnvironmentQuery } from "../../connection/useEnvironmentQuery"
import { discoverAccountDesktops } from "./accountDesktops"

/** A list of its own for every sign-in: nobody sees another account's computers. */
const accountDesktopsAtom = Atom.family((_token: string) =>
  connectionAtomRuntime.atom(discoverAccountDesktops)
)

/** The computers of the user's account that are online. Asked for again whenever a view begins to show them. */
export const useDiscoveredDesktops = (enabled: boolean) => {
  const session = useAccountSession()
  const isAsked = enabled && session.phase === "signedIn"
  const { data, isPending, refresh } = useEnvironmentQuery(
    isAsked ? accountDesktopsAtom(session.token) : null
  )
  return { desktops: data ?? [], loading: isPending, refresh }
}
