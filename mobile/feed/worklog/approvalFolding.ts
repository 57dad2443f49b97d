import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"
import { fieldsOf, trimmed } from "@quarnix/shared/jsonFields"
import { parseVeskoraActivityMeta } from "./activityMeta"
import { foldActivities } from "./foldActivities"
import { sameAsBefore } from "./sameAsBefore"

type Activity = OrchestrationThreadActivity
type Activities = ReadonlyArray<Activity>

const SUBJECT: ReadonlyMap<unknown, string> = new Map([
  ["command", "执行操作"],
  ["file-change", "修改文件"],
  ["file-read", "读取文件"]
])

export const AWAITS_APPROVAL = "等待批准"

const OUTCOMES: ReadonlyMap<unknown, string> = new Map([
  ["accept", "已批准"],
  ["acceptForSession", "已批准"],
  ["acceptAlways", "已批准"],
  ["decline", "已拒绝"],
  ["cancel", "已取消"]
])

const outcomeOf = (group: Activities): string => {
  const end = group.find(({ kind }) => kind === "approval.resolved")
  if (end === undefined) return AWAITS_APPROVAL
  return OUTCOMES.get(fieldsOf(end.payload)["decision"]) ?? "审批已结束"
}

const foldGroup = (group: Activities): Activity | null => {
  const asked = group.find(({ kind }) => kind === "approval.requested")
  // A page that begins with the end of a request does not know what it was about.
  if (asked === undefined) return null
  const { appName, requestKind, veskora } = fieldsOf(asked.payload)
  const subject =
    parseVeskoraActivityMeta(veskora)?.label ?? trimmed(appName) ?? SUBJECT.get(requestKind) ?? "操作"
  return {
    ...asked,
    id: group[0]!.id,
    createdAt: group[0]!.createdAt,
    kind: group.some(({ kind }) => kind === "approval.resolved") ? "approval.resolved" : asked.kind,
    summary: `${outcomeOf(group)}：${subject}`
  }
}

const foldOnce = sameAsBefore(foldGroup)

/** Joins a request for permission and its end into one activity, which says how the request was decided. */
export const foldApprovalActivities = (activities: Activities): Activities =>
  foldActivities(activities, ({ kind }) => kind.startsWith("approval."), foldOnce)
