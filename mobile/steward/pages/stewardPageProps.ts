import type {
  VeskoraAssistantArtifact,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import type { AskedSteward } from "../chat/pressing"
import type { AssistantActionPolicy } from "../rules/cardActions"

/** What every page beside the conversation may use. */
export interface StewardPageProps {
  readonly steward: AskedSteward
  readonly environmentLabel: string
  readonly snapshot: VeskoraAssistantSnapshot
  /** The cards whose decision waits until the computer can be reached. */
  readonly queuedIds: ReadonlyArray<string>
  readonly policy: AssistantActionPolicy
  readonly topPadding: number
  readonly bottomClearance: number
  readonly onFocusProject: (projectId: string) => void
  readonly onGoChat: () => void
  readonly onGoTasks: () => void
  readonly onOpenArtifact: (artifact: VeskoraAssistantArtifact) => void
  readonly onRefresh: () => Promise<void>
}
