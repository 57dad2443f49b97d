import type {
  VeskoraAssistantArtifact,
  VeskoraAssistantRoutine,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import type { DecideCard } from "../cards/StewardCard"
import type { AssistantActionPolicy } from "../rules/cardActions"

/** What every page beside the conversation may use. */
export interface StewardPageProps {
  readonly environmentLabel: string
  readonly snapshot: VeskoraAssistantSnapshot
  readonly policy: AssistantActionPolicy
  /** The cards, routines and rules on which something is under way. */
  readonly busyIds: ReadonlySet<string>
  readonly v2Supported: boolean
  readonly topPadding: number
  readonly bottomClearance: number
  readonly onDecide: DecideCard
  readonly onFocusProject: (projectId: string) => void
  readonly onGoChat: () => void
  readonly onGoTasks: () => void
  readonly onOpenArtifact: (artifact: VeskoraAssistantArtifact) => void
  readonly onRefresh: () => Promise<void>
  readonly onToggleRoutine: (routine: VeskoraAssistantRoutine) => void
}
