import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { createContext, use, useSyncExternalStore } from "react"

// The conversation that stands beside the list where there is room for two panes. Where there is room for one, it is a
// screen of its own.

let selected: ScopedThreadRef | null = null
const listeners = new Set<() => void>()

export const getSelectedThread = (): ScopedThreadRef | null => selected

export const setSelectedThread = (thread: ScopedThreadRef | null): void => {
  selected = thread
  for (const listener of listeners) listener()
}

const subscribe = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export const useSelectedThread = (): ScopedThreadRef | null =>
  useSyncExternalStore(subscribe, getSelectedThread)

/** What a list marks among its rows: null where a conversation covers the list. */
export const ThreadBesideListContext = createContext<ScopedThreadRef | null>(null)

export const useIsBesideList = ({
  environmentId,
  id
}: {
  readonly environmentId: string
  readonly id: string
}): boolean => {
  const beside = use(ThreadBesideListContext)
  return beside !== null && beside.environmentId === environmentId && beside.threadId === id
}
