import * as Schema from "effect/Schema"
import { declareRequest } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import {
  ForwardCompatibleArray,
  LEFT_OUT,
  nullOrAbsent,
  orElse,
  TextOrBlank,
  TextOrNull,
  withEntries
} from "../schema.ts"

export class VeskoraReviewError extends Schema.TaggedError<VeskoraReviewError>()("VeskoraReviewError", {
  reason: Schema.String,
  message: Schema.String
}) {}

const errors = [VeskoraReviewError] as const

const IdOrNull = nullOrAbsent(Schema.String)
const Count = orElse(Schema.Finite, 0)

const Texts = orElse(ForwardCompatibleArray(Schema.String), [])
const Progress = nullOrAbsent(Schema.Struct({ done: Schema.Number, total: Schema.Number }))
const RiskCounts = orElse(Schema.Struct({ high: Count, medium: Count, low: Count }), {})

/** One review of one contract. */
export const VeskoraReviewListItem = Schema.Struct({
  runId: Schema.String,
  sourceName: TextOrBlank,
  projectId: IdOrNull,
  projectTitle: TextOrNull,
  status: TextOrBlank,
  stance: TextOrBlank,
  progress: Progress,
  score: nullOrAbsent(Schema.Number),
  riskCounts: RiskCounts,
  decidedCount: Count,
  updatedAt: TextOrBlank
})
export type VeskoraReviewListItem = typeof VeskoraReviewListItem.Type

export const VeskoraReviewFinding = Schema.Struct({
  findingId: Schema.String,
  riskLevel: TextOrBlank,
  /** "needs_add" and "missing" mark a clause that the contract lacks. */
  verdict: TextOrBlank,
  title: TextOrBlank,
  explain: TextOrBlank,
  originalContent: TextOrNull,
  suggestedContent: TextOrNull,
  clausePath: TextOrNull,
  legalBasis: orElse(
    Schema.Array(Schema.Struct({ text: TextOrBlank, verified: orElse(Schema.Boolean, false) })),
    []
  ),
  decision: TextOrBlank,
  decisionNote: TextOrNull
})
export type VeskoraReviewFinding = typeof VeskoraReviewFinding.Type

export const VeskoraReviewDetail = withEntries(
  Schema.Struct({
    ...LEFT_OUT,
    runId: Schema.String,
    sourceName: TextOrBlank,
    projectId: IdOrNull,
    projectTitle: TextOrNull,
    status: TextOrBlank,
    error: TextOrNull,
    /** How the computer reads the contract, before the lawyer confirms it. */
    analysis: nullOrAbsent(
      Schema.Struct({
        contractTypeLabel: TextOrBlank,
        summary: TextOrBlank,
        suggestedStance: TextOrNull,
        suggestedStanceReason: TextOrNull,
        missingClauses: Texts,
        otherWarnings: Texts
      })
    ),
    parties: orElse(Schema.Struct({ partyA: TextOrNull, partyB: TextOrNull }), {}),
    checklistLabel: TextOrNull,
    stance: TextOrBlank,
    scale: TextOrBlank,
    progress: Progress,
    score: nullOrAbsent(Schema.Number),
    riskCounts: RiskCounts,
    failedCount: Count,
    findings: Schema.Array(VeskoraReviewFinding)
  }),
  { findings: VeskoraReviewFinding }
)
export type VeskoraReviewDetail = typeof VeskoraReviewDetail.Type

export const VeskoraReviewStartSource = Schema.Union([
  Schema.Struct({ kind: Schema.Literal("case_file"), path: Schema.String, projectId: Schema.String }),
  Schema.Struct({
    kind: Schema.Literal("upload"),
    attachmentIds: Schema.Array(Schema.String),
    projectId: Schema.String
  })
])
export type VeskoraReviewStartSource = typeof VeskoraReviewStartSource.Type

const Run = Schema.Struct({ runId: Schema.String })

export const WsVeskoraReviewListRpc = declareRequest(WS_METHODS.veskoraReviewList, {
  success: Schema.Struct({ runs: ForwardCompatibleArray(VeskoraReviewListItem) }),
  errors
})

export const WsVeskoraReviewStartRpc = declareRequest(WS_METHODS.veskoraReviewStart, {
  payload: Schema.Struct({ source: VeskoraReviewStartSource }),
  success: Run,
  errors
})

export const WsVeskoraReviewGetRpc = declareRequest(WS_METHODS.veskoraReviewGet, {
  payload: Run,
  success: VeskoraReviewDetail,
  errors
})

/** Goes on with a review that waits for the lawyer to confirm stance and scale. */
export const WsVeskoraReviewConfirmRpc = declareRequest(WS_METHODS.veskoraReviewConfirm, {
  payload: Schema.Struct({ runId: Schema.String, stance: Schema.String, scale: Schema.String }),
  success: Schema.Struct({ ok: Schema.Boolean }),
  errors
})

/** Answers with the finding as it now stands. */
export const WsVeskoraReviewDecideRpc = declareRequest(WS_METHODS.veskoraReviewDecide, {
  payload: Schema.Struct({
    findingId: Schema.String,
    decision: Schema.Literals(["adopted", "rejected"]),
    /** The lawyer's own wording. */
    rewrittenText: Schema.NullOr(Schema.String)
  }),
  success: VeskoraReviewFinding,
  errors
})

/** Answers with the id of the run to follow from now on, which may be a new one. */
export const WsVeskoraReviewRetryRpc = declareRequest(WS_METHODS.veskoraReviewRetry, {
  payload: Run,
  success: Run,
  errors
})

export const WsVeskoraReviewOpinionRpc = declareRequest(WS_METHODS.veskoraReviewOpinion, {
  payload: Run,
  success: Schema.Struct({
    title: Schema.String,
    markdown: Schema.String,
    adopted: Schema.Number,
    undecided: Schema.Number,
    rejected: Schema.Number
  }),
  errors
})
