import * as Schema from "effect/Schema"
import { declareRequest } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import { nullOrAbsent } from "../schema.ts"

export class VeskoraReviewError extends Schema.TaggedError<VeskoraReviewError>()("VeskoraReviewError", {
  reason: Schema.String,
  message: Schema.String
}) {}

const errors = [VeskoraReviewError] as const

const TextOrNull = nullOrAbsent(Schema.String)

const Progress = nullOrAbsent(Schema.Struct({ done: Schema.Number, total: Schema.Number }))
const RiskCounts = Schema.Struct({ high: Schema.Number, medium: Schema.Number, low: Schema.Number })

/** One review of one contract. */
export const VeskoraReviewListItem = Schema.Struct({
  runId: Schema.String,
  sourceName: Schema.String,
  projectId: TextOrNull,
  projectTitle: TextOrNull,
  status: Schema.String,
  stance: Schema.String,
  progress: Progress,
  score: nullOrAbsent(Schema.Number),
  riskCounts: RiskCounts,
  decidedCount: Schema.Number,
  updatedAt: Schema.String
})
export type VeskoraReviewListItem = typeof VeskoraReviewListItem.Type

export const VeskoraReviewFinding = Schema.Struct({
  findingId: Schema.String,
  riskLevel: Schema.String,
  /** "needs_add" and "missing" mark a clause that the contract lacks. */
  verdict: Schema.String,
  title: Schema.String,
  explain: Schema.String,
  originalContent: TextOrNull,
  suggestedContent: TextOrNull,
  clausePath: TextOrNull,
  legalBasis: Schema.Array(Schema.Struct({ text: Schema.String, verified: Schema.Boolean })),
  decision: Schema.String,
  decisionNote: TextOrNull
})
export type VeskoraReviewFinding = typeof VeskoraReviewFinding.Type

export const VeskoraReviewDetail = Schema.Struct({
  runId: Schema.String,
  sourceName: Schema.String,
  projectId: TextOrNull,
  projectTitle: TextOrNull,
  status: Schema.String,
  error: TextOrNull,
  /** How the computer reads the contract, before the lawyer confirms it. */
  analysis: nullOrAbsent(
    Schema.Struct({
      contractTypeLabel: Schema.String,
      summary: Schema.String,
      suggestedStance: TextOrNull,
      suggestedStanceReason: TextOrNull,
      missingClauses: Schema.Array(Schema.String),
      otherWarnings: Schema.Array(Schema.String)
    })
  ),
  parties: Schema.Struct({ partyA: TextOrNull, partyB: TextOrNull }),
  checklistLabel: TextOrNull,
  stance: Schema.String,
  scale: Schema.String,
  progress: Progress,
  score: nullOrAbsent(Schema.Number),
  riskCounts: RiskCounts,
  failedCount: Schema.Number,
  findings: Schema.Array(VeskoraReviewFinding)
})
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
  success: Schema.Struct({ runs: Schema.Array(VeskoraReviewListItem) }),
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

/** A run that awaits it goes on with this stance and this scale. */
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
    rewrittenText: TextOrNull
  }),
  success: VeskoraReviewFinding,
  errors
})

/** Answers with the run to follow from now on. */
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
