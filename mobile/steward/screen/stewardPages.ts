import type {
  VeskoraAssistantArtifact,
  VeskoraAssistantRoutine,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import type { ComponentType } from "react"
import type { DecideCard } from "../cards/StewardCard"
import type { QuickPlay } from "../chat/chatRows"
import { StewardCenterModal } from "../center/StewardCenterModal"
import { StewardArtifactReaderSheet } from "../library/StewardArtifactReaderSheet"
import { StewardLibraryTab } from "../library/StewardLibraryTab"
import { PRACTICE_QUICK_PLAYS } from "../prompts/practicePrompts"
import { StewardPromptsModal } from "../prompts/StewardPromptsModal"
import type { AssistantActionPolicy } from "../rules/cardActions"
import { StewardTasksTab } from "../tasks/StewardTasksTab"
import { StewardTodayTab } from "../today/StewardTodayTab"

export type StewardTab = "chat" | "today" | "tasks" | "library"

/** What every page beside the conversation may use. */
export interface StewardPageProps {
  readonly environmentLabel: string
  readonly snapshot: VeskoraAssistantSnapshot
  readonly policy: AssistantActionPolicy
  /** The cards, routines and rules on which something is under way. */
  readonly busyIds: ReadonlySet<string>
  readonly v2Supported: boolean
  readonly topPadding: number
  readonly bottomInset: number
  readonly bottomClearance: number
  readonly onDecide: DecideCard
  readonly onFocusProject: (projectId: string) => void
  readonly onGoChat: () => void
  readonly onGoTasks: () => void
  readonly onOpenArtifact: (artifact: VeskoraAssistantArtifact) => void
  readonly onRefresh: () => Promise<void>
  readonly onToggleRoutine: (routine: VeskoraAssistantRoutine) => void
}

interface Closable {
  readonly bottomInset: number
  readonly onClose: () => void
}

export interface StewardPromptsProps extends Closable {
  readonly visible: boolean
  readonly defaultCaseTitle: string | null
  readonly onSendPrompt: (text: string) => Promise<boolean>
}

export interface StewardCenterProps extends Closable {
  readonly visible: boolean
  readonly snapshot: VeskoraAssistantSnapshot | null
  readonly name: string
  readonly environmentLabel: string
  readonly online: boolean
  readonly v2Supported: boolean
  readonly busy: boolean
  readonly onOpenPrompts: () => void
  readonly onOpenShowcase: () => void
  readonly onRunPatrol: () => void
  readonly onSetRuleTier: (ruleId: string, tier: "auto" | "instruct" | "ask" | "human_only") => void
}

export interface StewardReaderProps extends Closable {
  readonly artifact: VeskoraAssistantArtifact | null
}

/** A line for each page and sheet that there is. The header and the menus offer no other. */
interface StewardPages {
  readonly today?: ComponentType<StewardPageProps>
  readonly tasks?: ComponentType<StewardPageProps>
  readonly library?: ComponentType<StewardPageProps>
  readonly center?: ComponentType<StewardCenterProps>
  readonly prompts?: ComponentType<StewardPromptsProps>
  readonly reader?: ComponentType<StewardReaderProps>
  readonly quickPlays: ReadonlyArray<QuickPlay>
}

export const STEWARD_PAGES: StewardPages = {
  today: StewardTodayTab,
  tasks: StewardTasksTab,
  library: StewardLibraryTab,
  reader: StewardArtifactReaderSheet,
  center: StewardCenterModal,
  prompts: StewardPromptsModal,
  quickPlays: PRACTICE_QUICK_PLAYS
}
