import * as Schema from "effect/Schema"
import * as SchemaGetter from "effect/SchemaGetter"
import { quickToRead } from "../quickReading.ts"
import { declareRequest } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import { LEFT_OUT, nullOrAbsent, orElse, reads, TextOrBlank, TextOrNull, withEntries } from "../schema.ts"

export class VeskoraCaseError extends Schema.TaggedError<VeskoraCaseError>()("VeskoraCaseError", {
  reason: Schema.String,
  message: Schema.String
}) {}

const errors = [VeskoraCaseError] as const

const IdOrNull = nullOrAbsent(Schema.String)
const Texts = orElse(Schema.Array(Schema.String), [])
const Count = orElse(Schema.Finite, 0)

export const VeskoraCaseListEntry = quickToRead(
  Schema.Struct({
    projectId: Schema.String,
    title: TextOrBlank,
    matterType: TextOrBlank,
    causeOfAction: TextOrNull,
    /** The instance of the court, such as "二审". */
    instanceLabel: TextOrNull,
    roleLabel: TextOrNull,
    stage: orElse(Schema.Struct({ label: TextOrBlank, index: Count, total: Count }), {})
  })
)
export type VeskoraCaseListEntry = typeof VeskoraCaseListEntry.Type

export const VeskoraCaseList = withEntries(
  Schema.Struct({
    ...LEFT_OUT,
    generatedAt: TextOrBlank,
    /** The computer's date, YYYY-MM-DD. */
    today: TextOrBlank,
    cases: Schema.Array(VeskoraCaseListEntry)
  }),
  { cases: VeskoraCaseListEntry }
)
export type VeskoraCaseList = typeof VeskoraCaseList.Type

const EventAction = Schema.Struct({
  kind: Schema.Literal("event"),
  key: Schema.String,
  eventId: Schema.String,
  title: TextOrBlank,
  startsAt: TextOrBlank,
  overdueDays: Count
})

const MilestoneAction = Schema.Struct({
  kind: Schema.Literal("milestone"),
  key: Schema.String,
  title: TextOrBlank,
  startsAt: TextOrBlank,
  /** Negative when past, 0 for today. */
  daysLeft: nullOrAbsent(Schema.Finite)
})

const TaskAction = Schema.Struct({
  kind: Schema.Literal("task"),
  key: Schema.String,
  taskId: Schema.String,
  code: TextOrNull,
  title: TextOrBlank,
  dueOn: TextOrNull,
  overdueDays: nullOrAbsent(Schema.Number),
  priority: TextOrBlank,
  origin: TextOrNull,
  status: TextOrBlank,
  issue: TextOrNull
})

const SuggestionsAction = Schema.Struct({
  kind: Schema.Literal("suggestions"),
  key: Schema.String,
  count: Count,
  preview: Texts
})

const ReadFailuresAction = Schema.Struct({
  kind: Schema.Literal("readFailures"),
  key: Schema.String,
  files: orElse(Schema.Array(Schema.Struct({ id: TextOrBlank, name: TextOrBlank })), [])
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
 * Kinds that a newer computer adds are dropped. A known kind with a bad body fails the list: a deadline must
 * not disappear without anyone noticing.
 */
export const VeskoraCaseActionItems = Schema.Array(Schema.Unknown).pipe(
  Schema.decodeTo(Schema.Array(VeskoraCaseAction), {
    decode: SchemaGetter.transform((items: ReadonlyArray<unknown>) => items.filter(hasKnownKind)),
    encode: SchemaGetter.passthrough({ strict: false })
  })
)
export type VeskoraCaseActionItems = typeof VeskoraCaseActionItems.Type

const isAction = reads(VeskoraCaseAction)

/** Leaves out an action that can't be read. The total beside the list still counts it, and screens say so. */
const CountedActionItems = Schema.Array(Schema.Unknown).pipe(
  Schema.decodeTo(Schema.Array(VeskoraCaseAction), {
    decode: SchemaGetter.transform((items: ReadonlyArray<unknown>) =>
      items.filter((item): item is typeof VeskoraCaseAction.Encoded => isAction(item))
    ),
    encode: SchemaGetter.passthrough({ strict: false })
  })
)

export const VeskoraCaseParties = orElse(
  Schema.Struct({ mine: TextOrNull, opposing: TextOrNull, role: TextOrNull, roleLabel: TextOrNull }),
  {}
)

const Doing = Schema.Struct({
  key: Schema.String,
  title: TextOrBlank,
  note: TextOrNull,
  taskId: IdOrNull,
  sourceFileId: IdOrNull
})

const TimelineEntry = Schema.Struct({
  at: TextOrBlank,
  label: TextOrBlank,
  kind: TextOrBlank,
  completedAt: TextOrNull
})

const CourtContact = Schema.Struct({
  id: Schema.String,
  role: TextOrBlank,
  roleLabel: TextOrBlank,
  name: TextOrBlank,
  phone: TextOrBlank,
  note: TextOrNull
})

export const VeskoraCaseOverview = withEntries(
  Schema.Struct({
    ...LEFT_OUT,
    generatedAt: TextOrBlank,
    today: TextOrBlank,
    projectId: Schema.String,
    title: TextOrBlank,
    archived: orElse(Schema.Boolean, false),
    matterType: TextOrBlank,
    causeOfAction: TextOrNull,
    parties: VeskoraCaseParties,
    caseNumber: TextOrNull,
    court: TextOrNull,
    amountInDisputeCents: nullOrAbsent(Schema.Number),
    summary: TextOrBlank,
    createdAt: TextOrBlank,
    stage: orElse(
      Schema.Struct({
        steps: orElse(
          Schema.Array(Schema.Struct({ stage: TextOrBlank, label: TextOrBlank, state: TextOrBlank })),
          []
        ),
        enteredAt: TextOrNull,
        daysInStage: nullOrAbsent(Schema.Number)
      }),
      {}
    ),
    /** The next milestone of the case. */
    milestone: nullOrAbsent(
      Schema.Struct({
        title: TextOrBlank,
        startsAt: TextOrBlank,
        daysLeft: nullOrAbsent(Schema.Finite),
        kind: TextOrBlank
      })
    ),
    /** `total` counts also the actions that were not sent. */
    actions: Schema.Struct({ total: Count, items: CountedActionItems }),
    doing: Schema.Array(Doing),
    timeline: Schema.Array(TimelineEntry),
    suggestions: orElse(Schema.Struct({ count: Count, preview: Texts }), {}),
    courtContacts: Schema.Array(CourtContact),
    counts: orElse(
      Schema.Struct({ materials: nullOrAbsent(Schema.Finite), conversations: nullOrAbsent(Schema.Finite) }),
      {}
    )
  }),
  { doing: Doing, timeline: TimelineEntry, courtContacts: CourtContact }
)
export type VeskoraCaseOverview = typeof VeskoraCaseOverview.Type

export const VeskoraCaseMaterial = quickToRead(
  Schema.Struct({
    id: Schema.String,
    source: TextOrBlank,
    name: TextOrBlank,
    extension: TextOrBlank,
    /** The size in bytes. */
    size: nullOrAbsent(Schema.Number),
    modifiedAt: TextOrBlank,
    version: nullOrAbsent(Schema.Number),
    versionCount: Count,
    /** The absolute path on the computer. */
    path: IdOrNull,
    /** "available" when the file can be opened. */
    availability: TextOrBlank
  })
)
export type VeskoraCaseMaterial = typeof VeskoraCaseMaterial.Type

export const VeskoraCaseMaterials = withEntries(
  Schema.Struct({
    ...LEFT_OUT,
    generatedAt: TextOrBlank,
    projectId: Schema.String,
    documents: Schema.Array(VeskoraCaseMaterial),
    materials: Schema.Array(VeskoraCaseMaterial),
    /** True if the computer sent only a part of the lists. */
    truncated: orElse(Schema.Boolean, false)
  }),
  { documents: VeskoraCaseMaterial, materials: VeskoraCaseMaterial }
)
export type VeskoraCaseMaterials = typeof VeskoraCaseMaterials.Type

/** Fees, in cents. */
export const VeskoraRevenueSummary = Schema.Struct({
  asOf: TextOrBlank,
  currency: TextOrBlank,
  monthPaidCents: nullOrAbsent(Schema.Finite),
  pendingCents: nullOrAbsent(Schema.Finite),
  overdueCents: nullOrAbsent(Schema.Finite),
  hasAny: orElse(Schema.Boolean, true)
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
