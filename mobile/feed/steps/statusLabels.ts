import type { ThreadFeedActivity } from "../entries/feedActivity"
import type { WorkToggleRow } from "../rows/threadFeedRow"

const UNFINISHED_STEP_LABEL = "本轮已结束，该步骤未完成"
const UNFINISHED_GROUP_LABEL = "本轮已结束，有步骤未完成"
const FAILED_LABEL = "工具调用失败"

interface StepRow extends Pick<ThreadFeedActivity, "icon" | "status"> {
  readonly unfinished?: boolean
}

export const isAlertRow = ({ icon }: Pick<StepRow, "icon">): boolean => icon === "alert" || icon === "warning"

/** The colour of a row's icon where its state gives it one. */
export const workLogRowIconColorClassName = (row: StepRow): string | undefined => {
  if (isAlertRow(row)) return "accent-adaptive-rose-600-400"
  if (row.status === "failure") return "accent-danger-foreground"
  return row.unfinished === true ? "accent-foreground-tertiary" : undefined
}

/** A label may be a whole sentence. */
const joined = (label: string, more: string) => `${label.replace(/。$/, "")}，${more}`

export const workLogRowAccessibilityLabel = (label: string, row: StepRow): string => {
  // The label of an error outside of all tools already says that something failed.
  if (isAlertRow(row)) return label
  if (row.status === "failure") return joined(label, FAILED_LABEL)
  return row.unfinished === true ? joined(label, UNFINISHED_STEP_LABEL) : label
}

type Group = Pick<WorkToggleRow, "hasFailure" | "hasUnfinished" | "hiddenCount">

export const workGroupShowsUnfinished = ({ hasFailure, hasUnfinished }: Group): boolean =>
  hasUnfinished && !hasFailure

export const workGroupAccessibilityLabel = (summary: string, group: Group): string => {
  if (group.hasFailure) return `${summary}，${FAILED_LABEL}`
  if (!group.hasUnfinished) return summary
  return `${summary}，${group.hiddenCount === 1 ? UNFINISHED_STEP_LABEL : UNFINISHED_GROUP_LABEL}`
}
