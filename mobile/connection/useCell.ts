import { useAtomValue } from "@effect/atom-react/Hooks"
import * as Atom from "effect/reactivity/Atom"

const ABSENT = Atom.make(null).pipe(Atom.withLabel("absent"))

/** Follows a cell that may be absent, such as one of a computer that nobody has chosen yet. */
export const useCell = <A>(cell: Atom.Atom<A> | null): A | null => useAtomValue<A | null>(cell ?? ABSENT)
