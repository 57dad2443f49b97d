import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { makeListeners } from "@quarnix/shared/listeners"
import { createContext, use, useSyncExternalStore } from "react"

// The conversation that stands beside the list where there is room for two panes. Where there is room for one, it is a
// screen of its own.

let selected: ScopedThreadRef | null = null
const { subscribe, tell } = makeListeners()

export const getSelectedThread = (): ScopedThreadRef | null => selected

export const setSelectedThread = (thread: ScopedThreadRef | null): void => {
  selected = thread
  tell()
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
