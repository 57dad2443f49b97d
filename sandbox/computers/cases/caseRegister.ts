import type { VeskoraCaseListEntry, VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import type { PracticeCase } from "../practice/practiceCase.ts"

const isInCourt = ({ stage }: PracticeCase) => stage.endsWith("审")

const stageLabel = (practice: PracticeCase) => (isInCourt(practice) ? "审理" : practice.stage)

/** What a case passes through. */
export const stagesOf = (practice: PracticeCase): ReadonlyArray<string> => {
  if (practice.cause.startsWith("非诉")) return ["签约", "服务中", "已结束"]
  if (practice.cause.startsWith("刑事")) return ["侦查", "审查起诉", "审理", "已结案"]
  const [label, usual] = [stageLabel(practice), ["诉前准备", "审理", "执行", "已结案"]]
  return usual.includes(label) ? usual : usual.with(1, label)
}

export const stageOf = (practice: PracticeCase) => {
  const [label, stages] = [stageLabel(practice), stagesOf(practice)]
  return { label, index: stages.indexOf(label), total: stages.length }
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
