import type { VeskoraCaseListEntry, VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import type { PracticeCase } from "../practice/practiceCase.ts"

/** Whatever else a case may be at lies between the first and the last. */
export const STAGES = ["诉前准备", "审理", "执行", "已结案"]

const isInCourt = ({ stage }: PracticeCase) => stage.endsWith("审")

export const stageOf = (practice: PracticeCase) => {
  const label = isInCourt(practice) ? "审理" : practice.stage
  return { label, index: STAGES.includes(label) ? STAGES.indexOf(label) : 1, total: STAGES.length }
}

const ROLES: Readonly<Record<string, string>> = {
  原告: "plaintiff",
  被告: "defendant",
  申请人: "applicant",
  上诉人: "appellant"
}

/** The client's name stands before the role. Nobody sues in a criminal case. */
export const partiesOf = ({ cause, client, opponent }: PracticeCase): VeskoraCaseOverview["parties"] => {
  if (cause.startsWith("刑事")) return { mine: null, opposing: null, role: null, roleLabel: null }
  const [, mine = client, roleLabel = null] = /^(.+)（(.+)）$/.exec(client) ?? []
  return {
    mine,
    opposing: opponent === "无" ? null : opponent,
    role: (roleLabel && ROLES[roleLabel]) ?? null,
    roleLabel
  }
}

export const registerEntry = (practice: PracticeCase): VeskoraCaseListEntry => ({
  projectId: practice.key,
  title: practice.title,
  matterType: practice.cause.startsWith("非诉") ? "non_litigation" : "litigation",
  causeOfAction: practice.cause,
  instanceLabel: isInCourt(practice) ? practice.stage : null,
  roleLabel: partiesOf(practice).roleLabel,
  stage: stageOf(practice)
})
