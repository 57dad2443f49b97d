import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import { useMemo } from "react"
import { RichBlockHostContext, useRichBlockHost } from "../../markdown/cards/host/richBlockHost"
import { AssistantMessage } from "./AssistantMessage"

const NO_ACTIONS: ReadonlySet<string> = new Set()

/**
 * What the agent plans. Its cards can only be read: the computer looks for a card in the messages of a conversation, and a plan
 * is none of them.
 */
export function PlanMessage({ message }: { readonly message: OrchestrationMessage }) {
  const host = useRichBlockHost()
  const readOnly = useMemo(() => host && { ...host, blockActions: NO_ACTIONS }, [host])
  return (
    <RichBlockHostContext value={readOnly}>
      <AssistantMessage message={message} />
    </RichBlockHostContext>
  )
}
