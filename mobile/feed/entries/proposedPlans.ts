import { MessageId, TurnId } from "@quarnix/contracts/identifiers"
import type {
  OrchestrationMessage,
  OrchestrationProposedPlan,
  OrchestrationThreadActivity
} from "@quarnix/contracts/orchestration/threadContents"
import { once } from "../worklog/sameAsBefore"
import type { MessageEntry } from "./feedEntry"

/** A plan, shown as an answer. It has its place among the steps of its turn. */
export interface PlanEntry extends MessageEntry {
  readonly turnId: string
}

export const isPlanEntry = (entry: MessageEntry): entry is PlanEntry => "turnId" in entry

export const planEntry = once((plan: OrchestrationProposedPlan): PlanEntry => {
  const { createdAt, planMarkdown } = plan
  const id = MessageId.make(`plan:${plan.id}`)
  // A plan that belongs to no turn is an answer of its own.
  const turnId = plan.turnId ?? TurnId.make(id)
  return {
    type: "message",
    id,
    createdAt,
    turnId,
    hasPlan: true,
    message: {
      id,
      role: "assistant",
      text: planMarkdown,
      turnId,
      streaming: false,
      createdAt,
      // The plan's own `updatedAt` is the time at which somebody had it carried out.
      updatedAt: createdAt
    }
  }
})

/**
 * The plans of the turns that are loaded. When somebody has a plan carried out, the computer tells of it again, even if its turn is
 * so far back in a long conversation that the phone has not loaded it.
 */
export const loadedPlans = (
  plans: ReadonlyArray<OrchestrationProposedPlan>,
  activities: ReadonlyArray<OrchestrationThreadActivity>,
  /**
   * When the first loaded message was sent. If the clock of its phone was ahead, that is later than the plan that answers it, and
   * only the steps of the plan's turn tell that the turn is loaded.
   */
  since: string
): ReadonlyArray<OrchestrationProposedPlan> => {
  const isLoaded = ({ createdAt, turnId }: OrchestrationProposedPlan) =>
    !(Date.parse(createdAt) < Date.parse(since)) ||
    (turnId !== null && activities.some((activity) => activity.turnId === turnId))
  return plans.every(isLoaded) ? plans : plans.filter(isLoaded)
}

/**
 * The lines of a text, each between line breaks, without what an agent may write otherwise when it repeats a plan: spaces, empty
 * lines, and the marks of a quotation.
 */
const bareLines = (text: string): string =>
  `\n${text}\n`.replaceAll(/[\s>]+/g, (gap) => (gap.includes("\n") ? "\n" : ""))
const linesOfPlan = once(({ planMarkdown }: OrchestrationProposedPlan) => bareLines(planMarkdown))
const linesOfMessage = once(({ text }: OrchestrationMessage) => bareLines(text))

/** Characters by which a plan is known while it is still being written into a message. */
const BEGINNING = 8

/** Whether a message already holds the plan, as some agents write it there, too. */
export const isPlanSaidIn = (message: OrchestrationMessage, plan: OrchestrationProposedPlan): boolean => {
  if (message.role !== "assistant" || message.turnId !== plan.turnId) return false
  const said = linesOfMessage(message)
  const whole = linesOfPlan(plan)
  if (said.includes(whole)) return true
  // A plan that the user may be reading already stays until the message has all of it.
  if (!message.streaming || message.createdAt > plan.createdAt) return false
  const begun = said.lastIndexOf(whole.slice(0, BEGINNING))
  return begun >= 0 && whole.startsWith(said.slice(begun).trimEnd())
}
