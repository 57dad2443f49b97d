import { MessageId } from "@quarnix/contracts/identifiers"
import type {
  OrchestrationMessage,
  OrchestrationProposedPlan
} from "@quarnix/contracts/orchestration/threadContents"
import { once } from "../worklog/sameAsBefore"
import type { MessageEntry } from "./threadFeed"

const ID = "plan:"

export const isProposedPlan = ({ id }: OrchestrationMessage): boolean => id.startsWith(ID)

/** A plan, shown as an answer. It has its place among the steps of its turn. */
export interface PlanEntry extends MessageEntry {
  readonly turnId: string
}

export const planEntry = once((plan: OrchestrationProposedPlan): PlanEntry => {
  const { createdAt, planMarkdown, turnId } = plan
  const id = MessageId.make(`${ID}${plan.id}`)
  return {
    type: "message",
    id,
    createdAt,
    turnId: turnId ?? id,
    message: {
      id,
      role: "assistant",
      text: planMarkdown,
      turnId,
      streaming: false,
      createdAt,
      // That of the plan is when somebody had it carried out.
      updatedAt: createdAt
    }
  }
})
