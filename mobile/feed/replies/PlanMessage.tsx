import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import { useMemo } from "react"
import { RichBlockHostContext, useRichBlockHost } from "../../markdown/cards/host/richBlockHost"
import { AssistantMessage } from "./AssistantMessage"

const NO_ACTIONS: ReadonlySet<string> = new Set()

/**
 * An agent's plan. Its cards have no buttons such as "建任务": for these, the computer looks for the card in the messages of the
 * conversation, and a plan is not a message. Questions can be answered, because an answer is a message of the user.
 */
export function PlanMessage({ message }: { readonly message: OrchestrationMessage }) {
  const host = useRichBlockHost()
  const hostOfPlan = useMemo(() => host && { ...host, blockActions: NO_ACTIONS }, [host])
  return (
    <RichBlockHostContext value={hostOfPlan}>
      <AssistantMessage message={message} />
    </RichBlockHostContext>
  )
}
