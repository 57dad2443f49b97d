import {
  type VeskoraReviewDetail,
  VeskoraReviewFinding,
  type VeskoraReviewListItem,
  type VeskoraReviewStartSource
} from "@quarnix/contracts/product/reviewMethods"
import * as Schema from "effect/Schema"
import { randomUUID } from "node:crypto"
import { copyFileSync, mkdirSync } from "node:fs"
import * as path from "node:path"
import type { Computer } from "../computer.ts"
import { freeFile } from "../files/freeFile.ts"
import { Refused } from "../refusal.ts"
import { CONTRACT_READING, REVIEW_ITEMS } from "./contractFindings.ts"

const Run = Schema.Struct({
  runId: Schema.String,
  sourceName: Schema.String,
  projectId: Schema.String,
  /**
   * When it began to read or to review. How far it has got follows from the clock alone, so that a restart changes nothing.
   */
  begunAt: Schema.Number,
  /** Null while the contract is read, and until the lawyer has said how to review it. */
  plan: Schema.NullOr(Schema.Struct({ stance: Schema.String, scale: Schema.String })),
  fails: Schema.Boolean,
  /** So many of the last items could not be reviewed. */
  left: Schema.Number,
  /** The run that took the place of this one. */
  retriedAs: Schema.NullOr(Schema.String),
  decidedAt: Schema.Number,
  decisions: Schema.Record(
    Schema.String,
    Schema.Struct({ decision: Schema.String, note: Schema.NullOr(Schema.String) })
  )
})
type Run = typeof Run.Type
const Runs = Schema.Array(Run)

export const FAILING = "review-fails"
export const UNKNOWN_STATUS = "review-unknown"
export const FEWER_ITEMS = "review-fewer"

export const ALL_ITEMS = REVIEW_ITEMS.length

/** The parts in which a contract is read. */
const SECTIONS = 5
/** How many times `paceMs` the computer takes to read one part, or to review one item. */
const PACES = 10

const SCORE_LOST = { high: 10, medium: 5, low: 2 }

const FOLDER = "合同审查"

/** Reviews of contracts, which go on by themselves. */
export class Reviews {
  readonly #computer: Computer

  constructor(computer: Computer) {
    this.#computer = computer
  }

  list(): ReadonlyArray<VeskoraReviewListItem> {
    return this.#runs()
      .filter(({ retriedAs }) => retriedAs === null)
      .map((run) => {
        const detail = this.#detailOf(run)
        const { begunAt, decidedAt } = run
        return {
          runId: detail.runId,
          sourceName: detail.sourceName,
          projectId: detail.projectId,
          projectTitle: detail.projectTitle,
          status: detail.status,
          stance: detail.stance,
          progress: detail.progress,
          score: detail.score,
          riskCounts: detail.riskCounts,
          decidedCount: detail.findings.filter(({ decision }) => decision !== "pending").length,
          updatedAt: new Date(
            Math.max(decidedAt, begunAt + this.#stepOf(run).done * this.#stepMs)
          ).toISOString()
        }
      })
  }

  get(runId: string): VeskoraReviewDetail {
    return this.#detailOf(this.#find(runId))
  }

  start(source: VeskoraReviewStartSource): string {
    const { caseFolders } = this.#computer
    const project = this.#computer.orchestration.projects.get(source.projectId)
    if (project === undefined) throw new Refused("找不到这个案件，请重新选择。")
    const { workspaceRoot } = project
    if (source.kind === "case_file") {
      return this.#begin(path.basename(caseFolders.file(workspaceRoot, source.path)), source.projectId)
    }
    const pages = source.attachmentIds.map((id) => this.#computer.attachments.find(id))
    const [first] = pages
    if (first === undefined) throw new Refused("没有收到合同文件，请重新上传。")
    const folder = path.join(caseFolders.folder(workspaceRoot), FOLDER)
    mkdirSync(folder, { recursive: true })
    for (const { id, name } of pages) {
      copyFileSync(this.#computer.attachments.fileOf(id), freeFile(folder, name))
    }
    const name = pages.length === 1 ? first.name : `合同照片（${pages.length} 页）${path.extname(first.name)}`
    return this.#begin(name, source.projectId)
  }

  confirm(runId: string, plan: NonNullable<Run["plan"]>): void {
    const run = this.#find(runId)
    // The answer to the first confirmation may have been lost on its way.
    if (run.plan !== null) return
    if (this.#detailOf(run).status !== "awaiting_confirm") throw new Refused("电脑还没有读完合同，请稍候。")
    this.#change(runId, { plan, begunAt: Date.now(), ...this.#outlook() })
  }

  decide(findingId: string, decision: string, rewrittenText: string | null): VeskoraReviewFinding {
    const runId = findingId.slice(0, findingId.lastIndexOf(":"))
    const run = this.#find(runId)
    if (!this.#detailOf(run).findings.some((finding) => finding.findingId === findingId)) {
      throw new Refused("找不到这个风险点。")
    }
    // A plain adoption keeps the clause that the lawyer wrote before.
    const note = rewrittenText ?? run.decisions[findingId]?.note ?? null
    this.#change(runId, {
      decidedAt: Date.now(),
      decisions: { ...run.decisions, [findingId]: { decision, note } }
    })
    return this.get(runId).findings.find((finding) => finding.findingId === findingId)!
  }

  retry(runId: string): string {
    const run = this.#find(runId)
    if (run.retriedAs !== null) return run.retriedAs
    if (this.#detailOf(run).status !== "failed") return runId
    const retriedAs = this.#begin(run.sourceName, run.projectId, run.plan)
    this.#change(runId, { retriedAs })
    return retriedAs
  }

  /** What was reviewed before the phone came: all of it done, but for what is left, and with one decision taken. */
  bringPast(sourceName: string, projectId: string, at: number, left = 0): void {
    const plan = { stance: "party_a", scale: "standard" }
    const runId = this.#begin(sourceName, projectId, plan)
    const decisions = { [`${runId}:1`]: { decision: "adopted", note: null } }
    this.#change(runId, { begunAt: at, decidedAt: at, decisions, left })
  }

  get #stepMs(): number {
    return this.#computer.paceMs * PACES
  }

  #runs(): ReadonlyArray<Run> {
    return this.#computer.documents.readOr("reviews", Runs, () => [])
  }

  #find(runId: string): Run {
    const run = this.#runs().find((each) => each.runId === runId)
    if (run === undefined) throw new Refused("电脑上已经没有这次审查了。")
    return run
  }

  #change(runId: string, change: Partial<Run>): void {
    this.#computer.documents.write(
      "reviews",
      Runs,
      this.#runs().map((run) => (run.runId === runId ? { ...run, ...change } : run))
    )
  }

  #outlook() {
    const { faults } = this.#computer
    return { fails: faults.isOn(FAILING), left: faults.isOn(FEWER_ITEMS) ? 2 : 0 }
  }

  #begin(sourceName: string, projectId: string, plan: Run["plan"] = null): string {
    const run: Run = {
      runId: randomUUID(),
      sourceName,
      projectId,
      begunAt: Date.now(),
      plan,
      ...this.#outlook(),
      retriedAs: null,
      decidedAt: 0,
      decisions: {}
    }
    this.#computer.documents.write("reviews", Runs, [...this.#runs(), run])
    return run.runId
  }

  #stepOf({ begunAt, fails, plan }: Run) {
    const total = plan === null ? SECTIONS : REVIEW_ITEMS.length
    const last = fails ? Math.ceil(total / 2) : total
    const done = Math.min(last, Math.max(0, Math.floor((Date.now() - begunAt) / this.#stepMs)))
    return { done, total, isOver: done === last }
  }

  #statusOf(run: Run): string {
    if (this.#computer.faults.isOn(UNKNOWN_STATUS)) return "archived"
    if (!this.#stepOf(run).isOver) return run.plan === null ? "analyzing" : "reviewing"
    if (run.fails) return "failed"
    return run.plan === null ? "awaiting_confirm" : "completed"
  }

  #detailOf(run: Run): VeskoraReviewDetail {
    const { decisions, left, plan, projectId, runId, sourceName } = run
    const { done, total } = this.#stepOf(run)
    const status = this.#statusOf(run)
    const isRead = plan !== null || status === "awaiting_confirm"
    const findings = (plan === null ? [] : REVIEW_ITEMS.slice(0, Math.min(done, total - left))).flatMap(
      (found, index): ReadonlyArray<VeskoraReviewFinding> => {
        const findingId = `${runId}:${index}`
        const { decision = "pending", note = null } = decisions[findingId] ?? {}
        return found === null ? [] : [{ ...found, findingId, decision, decisionNote: note }]
      }
    )
    const countOf = (level: keyof typeof SCORE_LOST) =>
      findings.filter(({ riskLevel }) => riskLevel === level).length
    const riskCounts = { high: countOf("high"), medium: countOf("medium"), low: countOf("low") }
    const lost =
      riskCounts.high * SCORE_LOST.high +
      riskCounts.medium * SCORE_LOST.medium +
      riskCounts.low * SCORE_LOST.low
    return {
      runId,
      sourceName,
      projectId,
      projectTitle: this.#computer.orchestration.projects.get(projectId)?.title ?? null,
      status,
      error: status === "failed" ? "审查中断了，电脑上的模型没有响应。" : null,
      analysis: isRead ? CONTRACT_READING : null,
      parties: { partyA: isRead ? "采购方" : null, partyB: isRead ? "供货方" : null },
      checklistLabel: isRead ? "买卖合同审查清单" : null,
      stance: plan?.stance ?? "neutral",
      scale: plan?.scale ?? "standard",
      progress: done === 0 || status === "awaiting_confirm" ? null : { done, total },
      score: status === "completed" ? 100 - lost : null,
      riskCounts,
      failedCount: status === "completed" ? left : 0,
      findings
    }
  }
}
