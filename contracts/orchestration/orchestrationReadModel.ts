import * as Schema from "effect/Schema"
import { ProjectId, ThreadId } from "../identifiers.ts"
import { quickToRead } from "../quickReading.ts"
import { readableText } from "../readableText.ts"
import {
  IsoDateTime,
  LEFT_OUT,
  mended,
  readableEntries,
  NonNegativeInt,
  PositiveInt,
  TrimmedNonEmptyString,
  withDefault,
  withEntries
} from "../schema.ts"
import { ThreadLinkedPullRequest, ThreadPullRequestLink } from "./linkedPullRequests.ts"
import { ListedProject, OrchestrationProject, OrchestrationProjectShell, otherTime } from "./projects.ts"
import {
  OrchestrationCheckpointSummary,
  OrchestrationLatestTurn,
  OrchestrationMessage,
  OrchestrationProposedPlan,
  OrchestrationSession,
  OrchestrationThreadActivity,
  ThreadTitleRegeneration
} from "./threadContents.ts"
import {
  DEFAULT_PROVIDER_INTERACTION_MODE,
  ModelSelection,
  ProviderInteractionMode,
  RuntimeMode
} from "./turnInputs.ts"

// A snapshot's `snapshotSequence` is the last event it reflects: an event at or below it is already contained.

const optionalTime = Schema.optionalKey(Schema.NullOr(IsoDateTime))
const optionalText = Schema.optionalKey(Schema.NullOr(TrimmedNonEmptyString))

/** Stands for a model that could not be read. No computer has it, so the user has to choose another one to go on. */
const UNKNOWN_MODEL = { instanceId: "unknown", model: "unknown" }

const ThreadSummaryFields = {
  id: ThreadId,
  projectId: ProjectId,
  title: TrimmedNonEmptyString,
  modelSelection: ModelSelection,
  runtimeMode: RuntimeMode,
  interactionMode: withDefault(ProviderInteractionMode, DEFAULT_PROVIDER_INTERACTION_MODE),
  branch: Schema.NullOr(TrimmedNonEmptyString),
  worktreePath: Schema.NullOr(TrimmedNonEmptyString),
  linkedPullRequest: Schema.optionalKey(Schema.NullOr(ThreadLinkedPullRequest)),
  pullRequests: withDefault(Schema.Array(ThreadPullRequestLink), []),
  branchPullRequest: Schema.optionalKey(Schema.NullOr(ThreadLinkedPullRequest)),
  latestTurn: Schema.NullOr(OrchestrationLatestTurn),
  createdAt: IsoDateTime,
  updatedAt: IsoDateTime,
  archivedAt: withDefault(Schema.NullOr(IsoDateTime), null),
  settledOverride: withDefault(Schema.NullOr(Schema.Literals(["settled", "active"])), null),
  settledAt: withDefault(Schema.NullOr(IsoDateTime), null),
  unsettledAt: optionalTime,
  snoozedUntil: optionalTime,
  snoozedAt: optionalTime,
  pinnedAt: optionalTime,
  /** Order keys compare as plain text. */
  pinOrderKey: optionalText,
  activeOrderKey: optionalText,
  titleRegeneration: Schema.optionalKey(Schema.NullOr(ThreadTitleRegeneration))
}

/** A thread with everything in it. */
export const OrchestrationThread = quickToRead(
  Schema.Struct({
    ...ThreadSummaryFields,
    deletedAt: Schema.NullOr(IsoDateTime),
    messages: Schema.Array(OrchestrationMessage),
    proposedPlans: withDefault(Schema.Array(OrchestrationProposedPlan), []),
    activities: Schema.Array(OrchestrationThreadActivity),
    checkpoints: Schema.Array(OrchestrationCheckpointSummary),
    session: Schema.NullOr(OrchestrationSession)
  })
)
export type OrchestrationThread = typeof OrchestrationThread.Type

const messagesOf = readableEntries(
  mended(OrchestrationMessage, {
    role: () => "assistant",
    text: ({ text }) => readableText(text) ?? "",
    turnId: () => null,
    streaming: () => false,
    createdAt: ({ updatedAt }) => otherTime(updatedAt),
    updatedAt: ({ createdAt }) => otherTime(createdAt)
  })
)
const activitiesOf = readableEntries(
  mended(OrchestrationThreadActivity, {
    tone: () => "info",
    summary: ({ kind, summary }) => readableText(summary) ?? kind,
    payload: () => null,
    turnId: () => null,
    createdAt: () => otherTime(null)
  })
)
const plansOf = readableEntries(OrchestrationProposedPlan)
const checkpointsOf = readableEntries(OrchestrationCheckpointSummary)

/** The project that a thread belonged to before it was moved. What was written there names the files of that project. */
export const EarlierProject = Schema.Struct({
  projectId: ProjectId,
  /** Until then, the thread belonged to this project for certain. */
  until: IsoDateTime,
  /** From then on, the thread belonged to its present project for certain. */
  movedBy: IsoDateTime
})
export type EarlierProject = typeof EarlierProject.Type

/** A thread in the list view: without its messages, but with what it is waiting for. */
export const OrchestrationThreadShell = quickToRead(
  Schema.Struct({
    ...ThreadSummaryFields,
    session: Schema.NullOr(OrchestrationSession),
    latestUserMessageAt: Schema.NullOr(IsoDateTime),
    hasPendingApprovals: Schema.Boolean,
    hasPendingUserInput: Schema.Boolean,
    hasActionableProposedPlan: Schema.Boolean,
    backgroundLiveness: Schema.optionalKey(Schema.NullOr(Schema.Literals(["working", "monitoring"]))),
    planProgress: Schema.optionalKey(
      Schema.NullOr(
        Schema.Struct({
          step: TrimmedNonEmptyString,
          completedSteps: NonNegativeInt,
          totalSteps: NonNegativeInt
        })
      )
    ),
    pinned: Schema.optionalKey(Schema.Literal(true))
  })
)
export type OrchestrationThreadShell = typeof OrchestrationThreadShell.Type

const inSummary = {
  title: ({ title }: { readonly title?: unknown }) => readableText(title) ?? "未命名",
  modelSelection: () => UNKNOWN_MODEL,
  // An unreadable mode counts as the strictest: the agent may ask too often, but never does more than it may.
  runtimeMode: () => "approval-required",
  branch: () => null,
  worktreePath: () => null,
  latestTurn: () => null,
  session: () => null,
  createdAt: ({ updatedAt }: { readonly updatedAt?: unknown }) => otherTime(updatedAt),
  updatedAt: ({ createdAt }: { readonly createdAt?: unknown }) => otherTime(createdAt)
}

/** A thread in a list. Also reads what an older or newer computer writes in a slightly different form. */
export const ListedThread = mended(OrchestrationThreadShell, {
  ...inSummary,
  latestUserMessageAt: () => null,
  hasPendingApprovals: () => false,
  hasPendingUserInput: () => false,
  hasActionableProposedPlan: () => false
})

/** Every project and thread of a computer, whole. */
export const OrchestrationReadModel = Schema.Struct({
  snapshotSequence: NonNegativeInt,
  projects: Schema.Array(OrchestrationProject),
  threads: Schema.Array(OrchestrationThread),
  updatedAt: IsoDateTime
})
export type OrchestrationReadModel = typeof OrchestrationReadModel.Type

/** The list view of one computer. */
export const OrchestrationShellSnapshot = withEntries(
  Schema.Struct({
    ...LEFT_OUT,
    snapshotSequence: NonNegativeInt,
    projects: Schema.Array(OrchestrationProjectShell),
    threads: Schema.Array(OrchestrationThreadShell),
    updatedAt: IsoDateTime,
    /**
     * Earlier projects by thread. Computers don't send them: the client notes what it sees moving, also threads that are archived
     * later.
     */
    earlierProjects: Schema.optionalKey(Schema.Record(ThreadId, EarlierProject))
  }),
  { projects: ListedProject, threads: ListedThread }
)
export type OrchestrationShellSnapshot = typeof OrchestrationShellSnapshot.Type

/** Which part of a long thread a client asks for. `beforeCursor` comes from the page it already holds. */
export const OrchestrationThreadDetailWindow = Schema.Struct({
  turnLimit: Schema.optionalKey(PositiveInt),
  beforeCursor: Schema.optionalKey(TrimmedNonEmptyString)
})
export type OrchestrationThreadDetailWindow = typeof OrchestrationThreadDetailWindow.Type

export const OrchestrationThreadDetailPage = Schema.Struct({
  beforeCursor: Schema.NullOr(TrimmedNonEmptyString),
  hasMore: Schema.Boolean,
  snapshotSequence: NonNegativeInt,
  /** The thread's own latest event in this page. */
  threadSequence: Schema.optionalKey(NonNegativeInt)
})
export type OrchestrationThreadDetailPage = typeof OrchestrationThreadDetailPage.Type

/** An open thread. Also reads what an older or newer computer writes in a slightly different form. */
const OpenedThread = mended(OrchestrationThread, {
  ...inSummary,
  deletedAt: () => null,
  messages: ({ messages }) => messagesOf(messages),
  proposedPlans: ({ proposedPlans }) => plansOf(proposedPlans),
  activities: ({ activities }) => activitiesOf(activities),
  checkpoints: ({ checkpoints }) => checkpointsOf(checkpoints)
})

/** One thread: whole, or without its older turns when there is a `page`. */
export const OrchestrationThreadDetailSnapshot = Schema.Struct({
  snapshotSequence: NonNegativeInt,
  thread: OpenedThread,
  page: Schema.optionalKey(OrchestrationThreadDetailPage)
})
export type OrchestrationThreadDetailSnapshot = typeof OrchestrationThreadDetailSnapshot.Type
