import { useAtomSet } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import { useState } from "react"

/**
 * A foldable that opens or closes shows the same thing on another screen a moment later, which goes on where the first one
 * was. Whoever comes back later than that begins anew.
 */
const HANDED_OVER_WITHIN = "2 seconds"

/** What the user was at, by what it belongs to. */
export const handedOver = <A>(label: string, beginning: A) =>
  Atom.family((key: string) =>
    Atom.make(beginning).pipe(Atom.setIdleTTL(HANDED_OVER_WITHIN), Atom.withLabel(`mobile:${label}:${key}`))
  )

/** A screen begins where the one before it was, and tells the next one. */
export const useHandedOver = <A>(atom: Atom.Writable<A>) => {
  const remember = useAtomSet(atom)
  const [initial] = useState(() => appAtomRegistry.get(atom))
  return { initial, remember }
}
