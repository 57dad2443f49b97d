import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { createContext, use } from "react"

/** The conversation that is open beside a list, which marks its row. Null where a conversation covers the list. */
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
