import type {
  VeskoraReviewDetail,
  VeskoraReviewFinding,
  VeskoraReviewListItem
} from "@quarnix/contracts/product/reviewMethods"
import { dayLabel, localDateKey } from "../../../theme/time/calendarDate"
import { clockLabel } from "../../../theme/time/clockLabel"
import { type RowEnds, rowEnds } from "../../rowEnds"
import { countTrailing, type WorkStep } from "../../widgets/workSteps"
import {
  normalizeStance,
  normalizeStatus,
  type ReviewStance,
  riskLevel,
  scaleLabel,
  scoreBand,
  stanceLabel
} from "./reviewValues"

type Progress = VeskoraReviewDetail["progress"]

const joined = (parts: ReadonlyArray<string | null | undefined>) => parts.filter(Boolean).join(" · ")

/** The time of day for today, else the date. */
const formatReviewTime = (time: string, now: number = Date.now()): string => {
  const date = new Date(time)
  if (Number.isNaN(date.getTime())) return ""
  return date.toDateString() === new Date(now).toDateString()
    ? `今天 ${clockLabel(date)}`
    : dayLabel(localDateKey(date), localDateKey(new Date(now)))
}

/** The second line of a run among others: its case, and where the review stands. */
export const listRowSubtitle = (run: VeskoraReviewListItem, now: number = Date.now()): RowEnds => {
  const { progress, projectTitle, stance, updatedAt } = run
  const says = {
    completed: () => [stanceLabel(stance), formatReviewTime(updatedAt, now)],
    reviewing: () => [progress === null ? "审查中" : `审查中 ${progress.done}/${progress.total}`],
    awaiting_confirm: () => ["等你确认方案"],
    analyzing: () => ["电脑正在读合同"],
    failed: () => ["审查失败"]
  }
  return rowEnds(projectTitle?.trim(), ...says[normalizeStatus(run.status)]())
}

export const runSubtitle = ({ scale, stance, status }: VeskoraReviewDetail): string => {
  const state = { completed: "已审完", reviewing: "审查中", failed: "审查失败" } as Record<string, string>
  return joined([stanceLabel(stance), scaleLabel(scale), state[normalizeStatus(status)]])
}

export const progressFraction = (progress: Progress): number =>
  progress === null || progress.total <= 0 ? 0 : Math.min(1, Math.max(0, progress.done / progress.total))

export const analyzingSteps = (progress: Progress): ReadonlyArray<WorkStep> => {
  const { done, total } = progress ?? { done: 0, total: 0 }
  const isRead = total > 0
  const isSorted = isRead && done >= total
  return [
    { label: "传到电脑", state: "done" },
    { label: "读出合同文字", state: isRead ? "done" : "active" },
    {
      label: "梳理条款",
      state: isSorted ? "done" : isRead ? "active" : "pending",
      trailing: isSorted ? undefined : countTrailing(done, total, "段")
    },
    { label: "判断合同类型和立场", state: isSorted ? "active" : "pending" }
  ]
}

export const suggestedStanceHint = ({
  suggestedStance,
  suggestedStanceReason
}: NonNullable<VeskoraReviewDetail["analysis"]>): {
  readonly stance: ReviewStance
  readonly label: string
  readonly reason: string
} | null =>
  suggestedStance === null
    ? null
    : {
        stance: normalizeStance(suggestedStance),
        label: `建议${stanceLabel(suggestedStance)}`,
        reason: suggestedStanceReason ?? ""
      }

/** Where in the contract the risk lies, or "缺条款" for a clause that is missing. */
export const findingLocation = ({
  clausePath,
  verdict
}: Pick<VeskoraReviewFinding, "clausePath" | "verdict">): string | null =>
  clausePath?.trim() || (["needs_add", "missing"].includes(verdict) ? "缺条款" : null)

/** What the review found, as the beginning of a conversation about it. */
export const buildReviewAskText = ({
  failedCount,
  findings,
  leftOut,
  score,
  sourceName,
  stance
}: VeskoraReviewDetail): string =>
  [
    `我用梧岚审了一份合同：${sourceName}`,
    `审查立场：${stanceLabel(stance)}`,
    ...(score === null ? [] : [`风险总分：${score}（${scoreBand(score).label}）`]),
    ...(findings.length === 0 ? [] : [`发现 ${findings.length} 处风险：`]),
    ...findings.map((finding, index) => {
      const location = findingLocation(finding)
      const place = location === null ? "" : `（${location}）`
      return `${index + 1}. [${riskLevel(finding.riskLevel).label}] ${finding.title}${place}`
    }),
    ...(failedCount > 0 ? [`另有 ${failedCount} 项没审成，以上不包括它们。`] : []),
    ...(leftOut ? [`另有 ${leftOut} 项没有读出，以上不包括它们。`] : []),
    "请帮我据此给客户写一段审查意见。"
  ].join("\n")
