import * as Schema from "effect/Schema"
import * as SchemaGetter from "effect/SchemaGetter"
import { quickToRead } from "../quickReading.ts"
import { declareRequest } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import { nullOrAbsent, TextOrBlank } from "../schema.ts"

export class VeskoraCaseError extends Schema.TaggedError<VeskoraCaseError>()("VeskoraCaseError", {
  reason: Schema.String,
  message: Schema.String
}) {}

const errors = [VeskoraCaseError] as const

const TextOrNull = nullOrAbsent(Schema.String)

export const VeskoraCaseListEntry = quickToRead(
  Schema.Struct({
    projectId: Schema.String,
    title: Schema.String,
    matterType: Schema.String,
    causeOfAction: TextOrNull,
    /** The instance of the court, such as "二审". */
    instanceLabel: TextOrNull,
    roleLabel: TextOrNull,
    stage: Schema.Struct({ label: Schema.String, index: Schema.Number, total: Schema.Number })
  })
)
export type VeskoraCaseListEntry = typeof VeskoraCaseListEntry.Type

export const VeskoraCaseList = Schema.Struct({
  generatedAt: Schema.String,
  /** The computer's date, YYYY-MM-DD. */
  today: Schema.String,
  cases: Schema.Array(VeskoraCaseListEntry)
})
export type VeskoraCaseList = typeof VeskoraCaseList.Type

const EventAction = Schema.Struct({
  kind: Schema.Literal("event"),
  key: Schema.String,
  eventId: Schema.String,
  title: TextOrBlank,
  startsAt: Schema.String,
  overdueDays: Schema.Number
})

const MilestoneAction = Schema.Struct({
  kind: Schema.Literal("milestone"),
  key: Schema.String,
  title: TextOrBlank,
  startsAt: Schema.String,
  /** Negative when past, 0 for today. */
  daysLeft: Schema.Number
})

const TaskAction = Schema.Struct({
  kind: Schema.Literal("task"),
  key: Schema.String,
  taskId: Schema.String,
  code: TextOrNull,
  title: TextOrBlank,
  dueOn: TextOrNull,
  overdueDays: nullOrAbsent(Schema.Number),
  priority: Schema.String,
  origin: TextOrNull,
  status: Schema.String,
  issue: TextOrNull
})

const SuggestionsAction = Schema.Struct({
  kind: Schema.Literal("suggestions"),
  key: Schema.String,
  count: Schema.Number,
  preview: Schema.Array(Schema.String)
})

const ReadFailuresAction = Schema.Struct({
  kind: Schema.Literal("readFailures"),
  key: Schema.String,
  files: Schema.Array(Schema.Struct({ id: Schema.String, name: Schema.String }))
})

/** Something in a case that waits for the lawyer. */
export const VeskoraCaseAction = Schema.Union([
  EventAction,
  MilestoneAction,
  TaskAction,
  SuggestionsAction,
  ReadFailuresAction
])
export type VeskoraCaseAction = typeof VeskoraCaseAction.Type

const KNOWN_ACTION_KINDS = new Set<unknown>(
  VeskoraCaseAction.members.map((member) => member.fields.kind.literal)
)

const hasKnownKind = (item: unknown): item is typeof VeskoraCaseAction.Encoded =>
  typeof item === "object" && item !== null && "kind" in item && KNOWN_ACTION_KINDS.has(item.kind)

/**
 * Kinds that a newer computer adds are dropped. A known kind with a bad body fails the whole overview: a deadline
 * must not disappear without anyone noticing.
 */
export const VeskoraCaseActionItems = Schema.Array(Schema.Unknown).pipe(
  Schema.decodeTo(Schema.Array(VeskoraCaseAction), {
    decode: SchemaGetter.transform((items: ReadonlyArray<unknown>) => items.filter(hasKnownKind)),
    encode: SchemaGetter.passthrough({ strict: false })
  })
)
export type VeskoraCaseActionItems = typeof VeskoraCaseActionItems.Type

export const VeskoraCaseOverview = Schema.Struct({
  generatedAt: Schema.String,
  today: Schema.String,
  projectId: Schema.String,
  title: Schema.String,
  archived: Schema.Boolean,
  matterType: Schema.String,
  causeOfAction: TextOrNull,
  parties: Schema.Struct({ mine: TextOrNull, opposing: TextOrNull, role: TextOrNull, roleLabel: TextOrNull }),
  caseNumber: TextOrNull,
  court: TextOrNull,
  amountInDisputeCents: nullOrAbsent(Schema.Number),
  summary: Schema.String,
  createdAt: Schema.String,
  stage: Schema.Struct({
    steps: Schema.Array(Schema.Struct({ stage: Schema.String, label: Schema.String, state: Schema.String })),
    enteredAt: TextOrNull,
    daysInStage: nullOrAbsent(Schema.Number)
  }),
  /** The next one. */
  milestone: nullOrAbsent(
    Schema.Struct({
      title: Schema.String,
      startsAt: Schema.String,
      daysLeft: Schema.Number,
      kind: Schema.String
    })
  ),
  /** `total` counts also the actions that were not sent. */
  actions: Schema.Struct({ total: Schema.Number, items: VeskoraCaseActionItems }),
  doing: Schema.Array(
    Schema.Struct({
      key: Schema.String,
      title: Schema.String,
      note: TextOrNull,
      taskId: TextOrNull,
      sourceFileId: TextOrNull
    })
  ),
  timeline: Schema.Array(
    Schema.Struct({ at: Schema.String, label: Schema.String, kind: Schema.String, completedAt: TextOrNull })
  ),
  suggestions: Schema.Struct({ count: Schema.Number, preview: Schema.Array(Schema.String) }),
  courtContacts: Schema.Array(
    Schema.Struct({
      id: Schema.String,
      role: Schema.String,
      roleLabel: Schema.String,
      name: Schema.String,
      phone: Schema.String,
      note: TextOrNull
    })
  ),
  counts: Schema.Struct({ materials: Schema.Number, conversations: Schema.Number })
})
export type VeskoraCaseOverview = typeof VeskoraCaseOverview.Type

export const VeskoraCaseMaterial = quickToRead(
  Schema.Struct({
    id: Schema.String,
    source: Schema.String,
    name: Schema.String,
    extension: Schema.String,
    /** Bytes. */
    size: nullOrAbsent(Schema.Number),
    modifiedAt: Schema.String,
    version: nullOrAbsent(Schema.Number),
    versionCount: Schema.Number,
    /** Absolute, on the computer. */
    path: TextOrNull,
    /** "available" when the file can be opened. */
    availability: Schema.String
  })
)
export type VeskoraCaseMaterial = typeof VeskoraCaseMaterial.Type

export const VeskoraCaseMaterials = Schema.Struct({
  generatedAt: Schema.String,
  projectId: Schema.String,
  documents: Schema.Array(VeskoraCaseMaterial),
  materials: Schema.Array(VeskoraCaseMaterial),
  /** The computer sent only a part. */
  truncated: Schema.Boolean
})
export type VeskoraCaseMaterials = typeof VeskoraCaseMaterials.Type

/** Fees, in cents. */
export const VeskoraRevenueSummary = Schema.Struct({
  asOf: Schema.String,
  currency: Schema.String,
  monthPaidCents: Schema.Finite,
  pendingCents: Schema.Finite,
  overdueCents: Schema.Finite,
  hasAny: Schema.Boolean
})
export type VeskoraRevenueSummary = typeof VeskoraRevenueSummary.Type

export const WsVeskoraCaseListRpc = declareRequest(WS_METHODS.veskoraCaseList, {
  success: VeskoraCaseList,
  errors
})

export const WsVeskoraCaseOverviewRpc = declareRequest(WS_METHODS.veskoraCaseOverview, {
  payload: Schema.Struct({ projectId: Schema.String }),
  success: VeskoraCaseOverview,
  errors
})

export const WsVeskoraCaseMaterialsRpc = declareRequest(WS_METHODS.veskoraCaseMaterials, {
  payload: Schema.Struct({ projectId: Schema.String }),
  success: VeskoraCaseMaterials,
  errors
})

export const WsVeskoraRevenueSummaryRpc = declareRequest(WS_METHODS.veskoraRevenueSummary, {
  success: VeskoraRevenueSummary,
  errors
})
