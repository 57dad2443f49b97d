import { useAtomSet } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import { useState } from "react"

/**
 * When a foldable opens or closes, another screen soon shows the same thing and goes on at the same place. After this
 * time the place is forgotten.
 */
const HANDED_OVER_WITHIN = "2 seconds"

/** Keeps the user's place, such as how far a case is scrolled, by the key of what is shown. */
export const handedOver = <A>(label: string, beginning: A) =>
  Atom.family((key: string) =>
    Atom.make(beginning).pipe(Atom.setIdleTTL(HANDED_OVER_WITHIN), Atom.withLabel(`mobile:${label}:${key}`))
  )

/** Gives the place at which a screen begins, and a function that notes its place for the next screen. */
export const useHandedOver = <A>(atom: Atom.Writable<A>) => {
  const remember = useAtomSet(atom)
  const [initial] = useState(() => appAtomRegistry.get(atom))
  return { initial, remember }
}
