import * as Schema from "effect/Schema"
import * as SchemaGetter from "effect/SchemaGetter"
import { quickToRead } from "../quickReading.ts"
import {
  absentOrNull,
  ForwardCompatibleArray,
  LEFT_OUT,
  OptionalEntries,
  OptionalPart,
  OptionalText,
  orElse,
  TextOrBlank,
  withEntries
} from "../schema.ts"

// What the steward on a computer has done, is doing and waits for. Unknown kinds and statuses are accepted, and so are
// texts in an unusual form. An entry that can't be read does not fail the others.

const Texts = orElse(ForwardCompatibleArray(Schema.String), [])
const OptionalId = OptionalPart(Schema.String)

/** A list of records in which a record may also be written as its text alone: "借条" is read as `{ label: "借条" }`. */
const saying = <Fields extends Schema.Struct.Fields>(name: keyof Fields, schema: Schema.Struct<Fields>) =>
  Schema.Unknown.pipe(
    Schema.decodeTo(Schema.Array(schema), {
      decode: SchemaGetter.transform((given: unknown) =>
        (Array.isArray(given) ? given : given == null ? [] : [given]).map(
          (entry: unknown) =>
            (typeof entry === "object" && entry !== null && !Array.isArray(entry)
              ? entry
              : { [name]: entry }) as Schema.Struct<Fields>["Encoded"]
        )
      ),
      encode: SchemaGetter.passthrough({ strict: false })
    })
  )

/** One thing that the steward did, does, asks or wants approved. */
export const VeskoraAssistantCard = quickToRead(
  Schema.Struct({
    id: Schema.String,
    /** A command on a card sends the version that the user saw. Without one, only the computer can decide the card. */
    version: absentOrNull(Schema.Finite),
    status: TextOrBlank,
    statusNote: OptionalText,
    /** "confirm" waits for approval, "ask" for an answer, "info" for nothing. */
    class: TextOrBlank,
    /** Decides the card's form and what `payload` holds. */
    kind: TextOrBlank,
    projectId: OptionalId,
    projectTitle: OptionalText,
    headline: orElse(
      saying("text", Schema.Struct({ text: TextOrBlank, strong: absentOrNull(Schema.Boolean) })),
      []
    ),
    sources: absentOrNull(saying("label", Schema.Struct({ label: TextOrBlank, resourceId: OptionalId }))),
    snoozedUntil: OptionalText,
    createdAt: TextOrBlank,
    updatedAt: absentOrNull(Schema.String),
    settledAt: OptionalText,
    payload: Schema.optionalKey(Schema.Unknown),
    /** The choices of a question, in any form. Some computers write them into `payload` instead. */
    options: Schema.optionalKey(Schema.Unknown),
    allowFreeText: absentOrNull(Schema.Boolean),
    inputKind: OptionalText,
    result: OptionalPart(
      Schema.Struct({
        summary: TextOrBlank,
        canUndo: orElse(Schema.Boolean, false),
        autoApplied: absentOrNull(Schema.Boolean)
      })
    ),
    progress: OptionalPart(Schema.Struct({ done: Schema.Finite, total: Schema.Finite })),
    question: OptionalText,
    receiptOfCardId: OptionalId
  })
)
export type VeskoraAssistantCard = typeof VeskoraAssistantCard.Type

/** Something the steward checks again and again. */
export const VeskoraAssistantRoutine = Schema.Struct({
  id: Schema.String,
  title: TextOrBlank,
  cadence: OptionalText,
  lastNote: OptionalText,
  enabled: Schema.Boolean,
  runCount: absentOrNull(Schema.Finite),
  nextRunAt: OptionalText,
  lastRunAt: OptionalText,
  endedAt: OptionalText,
  lastFinding: OptionalPart(Schema.Struct({ at: Schema.String, headline: TextOrBlank })),
  /** Consecutive failed runs. */
  failStreak: absentOrNull(Schema.Finite)
})
export type VeskoraAssistantRoutine = typeof VeskoraAssistantRoutine.Type

export const VeskoraAssistantMessage = quickToRead(
  Schema.Struct({
    id: Schema.String,
    /** "user" is the lawyer, anyone else the steward. */
    role: TextOrBlank,
    content: TextOrBlank,
    createdAt: TextOrBlank,
    patrol: OptionalPart(Schema.Struct({ trigger: TextOrBlank })),
    routineFinding: OptionalPart(
      Schema.Struct({ routineId: Schema.String, title: TextOrBlank, checkNo: Schema.Finite })
    ),
    /** What a specialist handed back. */
    handoffResult: OptionalPart(
      Schema.Struct({
        cardId: Schema.String,
        roleId: Schema.String,
        title: TextOrBlank,
        projectId: Schema.String,
        conversationId: Schema.String,
        artifactId: OptionalId,
        status: TextOrBlank
      })
    ),
    attachments: absentOrNull(
      ForwardCompatibleArray(Schema.Struct({ id: Schema.String, name: TextOrBlank, extension: TextOrBlank }))
    )
  })
)
export type VeskoraAssistantMessage = typeof VeskoraAssistantMessage.Type

export const VeskoraAssistantArtifact = Schema.Struct({
  id: Schema.String,
  title: TextOrBlank,
  stage: TextOrBlank,
  caseName: TextOrBlank,
  updatedAt: TextOrBlank,
  statusLabel: TextOrBlank,
  paragraphsV2: Texts
})
export type VeskoraAssistantArtifact = typeof VeskoraAssistantArtifact.Type

/** How freely the steward may act in one stage and scope. */
export const VeskoraAssistantRule = Schema.Struct({
  id: Schema.String,
  stage: TextOrBlank,
  scope: TextOrBlank,
  boundary: TextOrBlank,
  tier: Schema.String
})
export type VeskoraAssistantRule = typeof VeskoraAssistantRule.Type

export const VeskoraAssistantMemory = Schema.Struct({
  id: Schema.String,
  category: TextOrBlank,
  content: TextOrBlank,
  updatedAt: TextOrBlank
})
export type VeskoraAssistantMemory = typeof VeskoraAssistantMemory.Type

export const VeskoraAssistantMemoryEntity = Schema.Struct({
  id: Schema.String,
  kind: TextOrBlank,
  name: TextOrBlank,
  roleHint: OptionalText,
  traits: Texts,
  updatedAt: TextOrBlank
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
  messageCount: orElse(Schema.Finite, 0),
  summary: OptionalText
})
export type VeskoraAssistantHistoryDaySummary = typeof VeskoraAssistantHistoryDaySummary.Type

export const VeskoraAssistantRecurringTask = Schema.Struct({
  id: Schema.String,
  title: TextOrBlank,
  frequency: TextOrBlank,
  startsAt: TextOrBlank,
  status: TextOrBlank,
  executionMode: TextOrBlank,
  scope: TextOrBlank,
  projectId: OptionalId,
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

export const VeskoraAssistantSnapshot = withEntries(
  quickToRead(
    Schema.Struct({
      ...LEFT_OUT,
      generatedAt: TextOrBlank,
      today: TextOrBlank,
      runtimeStage: TextOrBlank,
      patrol: orElse(VeskoraAssistantPatrol, {}),
      waiting: Schema.Array(VeskoraAssistantCard),
      doing: Schema.Array(VeskoraAssistantCard),
      doneToday: Schema.Array(VeskoraAssistantCard),
      infoCards: OptionalEntries(VeskoraAssistantCard),
      snoozed: OptionalEntries(VeskoraAssistantCard),
      waitingCount: orElse(Schema.Finite, 0),
      routines: Schema.Array(VeskoraAssistantRoutine),
      recurringTasks: OptionalEntries(VeskoraAssistantRecurringTask),
      truncated: orElse(Schema.Boolean, false),
      /** The card kinds that may be approved and undone from a phone. Absent: none. */
      mobileActions: absentOrNull(
        Schema.Struct({ approveKinds: Schema.Array(Schema.String), undoKinds: Schema.Array(Schema.String) })
      ),
      patrolSummary: OptionalPart(
        Schema.Struct({ at: Schema.String, trigger: TextOrBlank, text: TextOrBlank })
      ),
      conversationId: OptionalId,
      conversationStatus: OptionalText,
      conversationError: OptionalText,
      conversationStepLabel: OptionalText,
      messages: OptionalEntries(VeskoraAssistantMessage),
      /** For each card's id, the id of the message beside which the card belongs. */
      cardMessageIds: absentOrNull(Schema.Record(Schema.String, Schema.NullOr(Schema.String))),
      historyDays: OptionalEntries(VeskoraAssistantHistoryDaySummary),
      artifacts: OptionalEntries(VeskoraAssistantArtifact),
      rules: OptionalEntries(VeskoraAssistantRule),
      schedulePreferences: OptionalPart(VeskoraAssistantSchedulePreferences),
      memories: OptionalEntries(VeskoraAssistantMemory),
      memoryEntities: OptionalEntries(VeskoraAssistantMemoryEntity),
      avatarDataUrl: OptionalId
    })
  ),
  {
    waiting: VeskoraAssistantCard,
    doing: VeskoraAssistantCard,
    doneToday: VeskoraAssistantCard,
    infoCards: VeskoraAssistantCard,
    snoozed: VeskoraAssistantCard,
    routines: VeskoraAssistantRoutine,
    recurringTasks: VeskoraAssistantRecurringTask,
    messages: VeskoraAssistantMessage,
    historyDays: VeskoraAssistantHistoryDaySummary,
    artifacts: VeskoraAssistantArtifact,
    rules: VeskoraAssistantRule,
    memories: VeskoraAssistantMemory,
    memoryEntities: VeskoraAssistantMemoryEntity
  }
)
export type VeskoraAssistantSnapshot = typeof VeskoraAssistantSnapshot.Type
