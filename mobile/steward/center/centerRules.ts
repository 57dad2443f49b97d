import type {
  VeskoraAssistantMemoryEntity,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import { labelIn, spokenLabel } from "../rules/labels"
import { joined } from "../rules/payload"

const CATEGORIES: Readonly<Record<string, string>> = {
  style: "文风与方法",
  schedule: "排期与偏好",
  preference: "排期与偏好",
  practice: "办案习惯",
  client: "客户与沟通"
}

const KINDS: Readonly<Record<string, string>> = {
  person: "人物",
  org: "机构",
  organization: "机构",
  company: "公司",
  court: "法院",
  case: "案件"
}

export const memoryCategoryLabel = (category: string): string => spokenLabel(CATEGORIES, category) ?? "其他"

/** The kind of a person or thing, and its role in the case. */
export const entityRole = ({ kind, roleHint }: VeskoraAssistantMemoryEntity): string =>
  joined([labelIn(KINDS, kind) ?? "其他对象", roleHint])

/** How much the steward has to do, follows and knows. */
export const centerCounts = (snapshot: VeskoraAssistantSnapshot | null) => {
  const { memories = [], memoryEntities = [], routines = [], rules = [], waitingCount = 0 } = snapshot ?? {}
  return {
    waiting: waitingCount,
    following: routines.filter(({ enabled, endedAt }) => enabled && !endedAt).length,
    remembered: memories.length + memoryEntities.length,
    rules: rules.length
  }
}

/** How complete the data on the phone is. */
export const syncLevel = (absence: string | null, v2Supported: boolean): string => {
  if (absence !== null) return `${absence} · 上次同步`
  return v2Supported ? "完整同步" : "基础同步"
}
