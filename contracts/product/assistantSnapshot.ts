import * as Schema from "effect/Schema"
import { quickToRead } from "../quickReading.ts"
import { absentOrNull } from "../schema.ts"

// What the steward on a computer has done, is doing and waits for. Its vocabularies are open: an unknown card kind,
// status or trigger must still decode. One bad record fails the whole snapshot.

const OptionalText = Schema.optionalKey(Schema.NullOr(Schema.String))

/** One thing that the steward did, does, asks or wants approved. */
export const VeskoraAssistantCard = quickToRead(
  Schema.Struct({
    id: Schema.String,
    /** A command on a card sends the version that the user saw. */
    version: Schema.Finite,
    status: Schema.String,
    statusNote: OptionalText,
    /** "confirm" waits for approval, "ask" for an answer, "info" for nothing. */
    class: Schema.String,
    /** Decides the card's form and what `payload` holds. */
    kind: Schema.String,
    projectId: OptionalText,
    projectTitle: OptionalText,
    headline: Schema.Array(Schema.Struct({ text: Schema.String, strong: absentOrNull(Schema.Boolean) })),
    sources: absentOrNull(Schema.Array(Schema.Struct({ label: Schema.String, resourceId: OptionalText }))),
    snoozedUntil: OptionalText,
    createdAt: Schema.String,
    updatedAt: absentOrNull(Schema.String),
    settledAt: OptionalText,
    payload: Schema.optionalKey(Schema.Unknown),
    options: absentOrNull(
      Schema.Array(
        Schema.Struct({
          id: Schema.String,
          label: Schema.String,
          hint: OptionalText,
          recommended: absentOrNull(Schema.Boolean)
        })
      )
    ),
    allowFreeText: absentOrNull(Schema.Boolean),
    inputKind: OptionalText,
    result: Schema.optionalKey(
      Schema.NullOr(
        Schema.Struct({
          summary: Schema.String,
          canUndo: Schema.Boolean,
          autoApplied: absentOrNull(Schema.Boolean)
        })
      )
    ),
    progress: Schema.optionalKey(Schema.NullOr(Schema.Struct({ done: Schema.Finite, total: Schema.Finite }))),
    question: absentOrNull(Schema.String),
    receiptOfCardId: OptionalText
  })
)
export type VeskoraAssistantCard = typeof VeskoraAssistantCard.Type

/** Something the steward checks again and again. */
export const VeskoraAssistantRoutine = Schema.Struct({
  id: Schema.String,
  title: Schema.String,
  cadence: absentOrNull(Schema.String),
  lastNote: OptionalText,
  enabled: Schema.Boolean,
  runCount: absentOrNull(Schema.Finite),
  nextRunAt: OptionalText,
  lastRunAt: OptionalText,
  endedAt: OptionalText,
  lastFinding: Schema.optionalKey(
    Schema.NullOr(Schema.Struct({ at: Schema.String, headline: Schema.String }))
  ),
  /** Consecutive failed runs. */
  failStreak: absentOrNull(Schema.Finite)
})
export type VeskoraAssistantRoutine = typeof VeskoraAssistantRoutine.Type

export const VeskoraAssistantMessage = quickToRead(
  Schema.Struct({
    id: Schema.String,
    /** "user" is the lawyer, anyone else the steward. */
    role: Schema.String,
    content: Schema.String,
    createdAt: Schema.String,
    patrol: Schema.optionalKey(Schema.NullOr(Schema.Struct({ trigger: Schema.String }))),
    routineFinding: Schema.optionalKey(
      Schema.NullOr(Schema.Struct({ routineId: Schema.String, title: Schema.String, checkNo: Schema.Finite }))
    ),
    /** What a specialist handed back. */
    handoffResult: Schema.optionalKey(
      Schema.NullOr(
        Schema.Struct({
          cardId: Schema.String,
          roleId: Schema.String,
          title: Schema.String,
          projectId: Schema.String,
          conversationId: Schema.String,
          artifactId: OptionalText,
          status: Schema.String
        })
      )
    ),
    attachments: absentOrNull(
      Schema.Array(Schema.Struct({ id: Schema.String, name: Schema.String, extension: Schema.String }))
    )
  })
)
export type VeskoraAssistantMessage = typeof VeskoraAssistantMessage.Type

export const VeskoraAssistantArtifact = Schema.Struct({
  id: Schema.String,
  title: Schema.String,
  stage: Schema.String,
  caseName: Schema.String,
  updatedAt: Schema.String,
  statusLabel: Schema.String,
  paragraphsV2: Schema.Array(Schema.String)
})
export type VeskoraAssistantArtifact = typeof VeskoraAssistantArtifact.Type

/** How freely the steward may act in one stage and scope. */
export const VeskoraAssistantRule = Schema.Struct({
  id: Schema.String,
  stage: Schema.String,
  scope: Schema.String,
  boundary: Schema.String,
  tier: Schema.String
})
export type VeskoraAssistantRule = typeof VeskoraAssistantRule.Type

export const VeskoraAssistantMemory = Schema.Struct({
  id: Schema.String,
  category: Schema.String,
  content: Schema.String,
  updatedAt: Schema.String
})
export type VeskoraAssistantMemory = typeof VeskoraAssistantMemory.Type

export const VeskoraAssistantMemoryEntity = Schema.Struct({
  id: Schema.String,
  kind: Schema.String,
  name: Schema.String,
  roleHint: OptionalText,
  traits: Schema.Array(Schema.String),
  updatedAt: Schema.String
})
export type VeskoraAssistantMemoryEntity = typeof VeskoraAssistantMemoryEntity.Type

const Weekly = Schema.Struct({ weekday: Schema.Finite, time: Schema.String })

export const VeskoraAssistantSchedulePreferences = Schema.Struct({
  briefTime: Schema.String,
  weeklyAgenda: Weekly,
  weeklyWrap: Weekly,
  monthlyStart: Schema.Struct({ day: Schema.Finite, time: Schema.String }),
  monthlyReconcileDays: Schema.Finite,
  dueReminder: Schema.Boolean,
  quietHours: Schema.Struct({ from: Schema.String, to: Schema.String })
})
export type VeskoraAssistantSchedulePreferences = typeof VeskoraAssistantSchedulePreferences.Type

export const VeskoraAssistantHistoryDaySummary = Schema.Struct({
  date: Schema.String,
  messageCount: Schema.Finite,
  summary: OptionalText
})
export type VeskoraAssistantHistoryDaySummary = typeof VeskoraAssistantHistoryDaySummary.Type

export const VeskoraAssistantRecurringTask = Schema.Struct({
  id: Schema.String,
  title: Schema.String,
  frequency: Schema.String,
  startsAt: Schema.String,
  status: Schema.String,
  executionMode: Schema.String,
  scope: Schema.String,
  projectId: OptionalText,
  projectTitle: OptionalText,
  nextDate: OptionalText
})
export type VeskoraAssistantRecurringTask = typeof VeskoraAssistantRecurringTask.Type

/** When the steward last went through the cases, and when it will again. */
export const VeskoraAssistantPatrol = Schema.Struct({
  lastRunAt: OptionalText,
  lastTrigger: OptionalText,
  nextRunAt: OptionalText
})
export type VeskoraAssistantPatrol = typeof VeskoraAssistantPatrol.Type

export const VeskoraAssistantSnapshot = quickToRead(
  Schema.Struct({
    generatedAt: Schema.String,
    today: Schema.String,
    runtimeStage: Schema.String,
    patrol: VeskoraAssistantPatrol,
    waiting: Schema.Array(VeskoraAssistantCard),
    doing: Schema.Array(VeskoraAssistantCard),
    doneToday: Schema.Array(VeskoraAssistantCard),
    infoCards: absentOrNull(Schema.Array(VeskoraAssistantCard)),
    snoozed: absentOrNull(Schema.Array(VeskoraAssistantCard)),
    waitingCount: Schema.Finite,
    routines: Schema.Array(VeskoraAssistantRoutine),
    recurringTasks: absentOrNull(Schema.Array(VeskoraAssistantRecurringTask)),
    truncated: Schema.Boolean,
    /** The card kinds that may be approved and undone from a phone. Absent: none. */
    mobileActions: absentOrNull(
      Schema.Struct({ approveKinds: Schema.Array(Schema.String), undoKinds: Schema.Array(Schema.String) })
    ),
    patrolSummary: Schema.optionalKey(
      Schema.NullOr(Schema.Struct({ at: Schema.String, trigger: Schema.String, text: Schema.String }))
    ),
    conversationId: OptionalText,
    conversationStatus: OptionalText,
    conversationError: OptionalText,
    conversationStepLabel: OptionalText,
    messages: absentOrNull(Schema.Array(VeskoraAssistantMessage)),
    /** From a card to the message beside which it belongs. */
    cardMessageIds: absentOrNull(Schema.Record(Schema.String, Schema.NullOr(Schema.String))),
    historyDays: absentOrNull(Schema.Array(VeskoraAssistantHistoryDaySummary)),
    artifacts: absentOrNull(Schema.Array(VeskoraAssistantArtifact)),
    rules: absentOrNull(Schema.Array(VeskoraAssistantRule)),
    schedulePreferences: Schema.optionalKey(Schema.NullOr(VeskoraAssistantSchedulePreferences)),
    memories: absentOrNull(Schema.Array(VeskoraAssistantMemory)),
    memoryEntities: absentOrNull(Schema.Array(VeskoraAssistantMemoryEntity)),
    avatarDataUrl: OptionalText
  })
)
export type VeskoraAssistantSnapshot = typeof VeskoraAssistantSnapshot.Type
