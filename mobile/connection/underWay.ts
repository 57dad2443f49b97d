import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"

/** The names of all work that `onceAtATime` is doing right now. */
export const underWayAtom = Atom.make<ReadonlySet<string>>(new Set<string>()).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:under-way")
)

/**
 * Does what a press asks for, unless the same is still being done: a second press can come before the screen has changed, and
 * gets null.
 */
export const onceAtATime = async <A>(name: string, work: () => Promise<A>): Promise<A | null> => {
  if (appAtomRegistry.get(underWayAtom).has(name)) return null
  appAtomRegistry.update(underWayAtom, (names) => new Set(names).add(name))
  try {
    return await work()
  } finally {
    appAtomRegistry.update(underWayAtom, (names) => new Set([...names].filter((other) => other !== name)))
  }
}

export const useIsUnderWay = (name: string): boolean => useAtomValue(underWayAtom, (names) => names.has(name))
