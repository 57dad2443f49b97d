import { RegistryContext } from "@effect/atom-react/RegistryContext"
import type * as Atom from "effect/reactivity/Atom"
import type * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { use, useState, useSyncExternalStore } from "react"
import { useIsSeen } from "./useIsSeen"

const nothing = () => {}

const lastSeen = <Value>(registry: AtomRegistry.AtomRegistry, first: Atom.Atom<Value>) => {
  let value = registry.get(first)
  return (cell: Atom.Atom<Value>, isSeen: boolean): Value => {
    if (isSeen) value = registry.get(cell)
    return value
  }
}

/** What the cell held when the screen was last seen, so that a covered screen is not drawn again for every change. */
export const useWhileSeen = <Value>(cell: Atom.Atom<Value>): Value => {
  const registry = use(RegistryContext)
  const isSeen = useIsSeen()
  const [read] = useState(() => lastSeen(registry, cell))
  // A covered screen stays subscribed, or the cell would have to be filled again when the user comes back.
  const subscribe = (onChange: () => void) => registry.subscribe(cell, isSeen ? onChange : nothing)
  return useSyncExternalStore(subscribe, () => read(cell, isSeen))
}
