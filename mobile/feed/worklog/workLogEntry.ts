import type {
  ProviderRequestKind,
  UserInputAttachmentAnswerPayload
} from "@quarnix/contracts/orchestration/turnInputs"
import type {
  ToolActivityIcon,
  ToolActivitySource,
  ToolActivitySurface,
  ToolLifecycleItemType
} from "@quarnix/contracts/providers/toolActivity"
import type { VeskoraActivityMeta } from "./activityMeta"

export type ToolLifecycleStatus = "inProgress" | "completed" | "failed" | "declined" | "stopped"

/** One of the agents that an agent has sent out. */
export interface AgentSpawnMember {
  readonly title: string
  /** Absent while the agent is still starting. */
  readonly status?: ToolLifecycleStatus
  readonly detail?: string
  readonly updatedAt: string
}

/** Agents that were sent out together. */
export interface AgentSpawn {
  /** The task of the agent that only leads the others. Null if there is none. */
  readonly workflowId: string | null
  readonly agentTaskIds: ReadonlyArray<string>
  /** In the order of their tasks. */
  readonly agents: ReadonlyArray<AgentSpawnMember>
}

/** Where a tool worked, and how it wants to be drawn. */
export interface ToolActivityPresentation {
  readonly toolSurface?: ToolActivitySurface
  readonly toolIcon?: ToolActivityIcon
  readonly toolSource?: ToolActivitySource
}

/** One step of the agent, however many activities tell of it. What is not known is absent. */
export interface WorkLogEntry extends ToolActivityPresentation {
  /** Id and time are those of the first activity. */
  readonly id: string
  readonly createdAt: string
  readonly turnId: string | null
  readonly label: string
  readonly tone: "info" | "tool" | "error" | "thinking"
  /** The kind of the latest activity. */
  readonly sourceActivityKind: string
  readonly taskId?: string
  readonly questionAnswer?: UserInputAttachmentAnswerPayload
  readonly toolCallId?: string
  readonly veskora?: VeskoraActivityMeta
  readonly isBackgroundTask?: true
  /** The tool call by which an agent sent out this one. */
  readonly agentSpawnToolCallId?: string
  readonly isWorkflowCoordinator?: true
  readonly detail?: string
  /** The exit code, which is read from the end of the output. */
  readonly exitCode?: number
  readonly viewedImagePath?: string
  readonly command?: string
  /** The command as it was reported, with the shell around it. */
  readonly rawCommand?: string
  readonly changedFiles?: ReadonlyArray<string>
  /** Files that the step has read, or the folder in which it searched. */
  readonly seenFiles?: ReadonlyArray<string>
  readonly toolTitle?: string
  readonly toolData?: unknown
  readonly itemType?: ToolLifecycleItemType
  readonly requestKind?: ProviderRequestKind
  readonly toolLifecycleStatus?: ToolLifecycleStatus
  readonly agentSpawn?: AgentSpawn
}
