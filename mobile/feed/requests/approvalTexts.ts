import type { ProviderApprovalOption } from "@quarnix/contracts/orchestration/turnInputs"
import { parseVeskoraActivityMeta, type VeskoraRisk } from "../worklog/activityMeta"
import type { PendingApproval } from "./pendingRequests"

/**
 * The labels of the choices, the same in every place, whatever the asking program calls them. Other choices, such as
 * to allow something for good, are made on the computer.
 */
const LABELS: Partial<Record<ProviderApprovalOption["decision"], string>> = {
  accept: "批准",
  decline: "拒绝"
}

/** The choices for a request that brings none of its own. */
const DEFAULT_APPROVAL_OPTIONS = [{ decision: "accept" }, { decision: "decline" }] as const

interface VeskoraApprovalInfo {
  readonly label: string
  readonly risk: VeskoraRisk | undefined
}

/** What the product itself knows of the tool that asks. */
export const veskoraApprovalInfo = ({ veskora }: PendingApproval): VeskoraApprovalInfo | null => {
  const meta = parseVeskoraActivityMeta(veskora)
  return meta?.kind === "tool" && meta.label !== undefined ? { label: meta.label, risk: meta.risk } : null
}

/** The heading of a request for approval. */
export const APPROVAL_CAPTION = "需要你批准"

export const pendingApprovalTitle = (approval: PendingApproval): string => {
  const info = veskoraApprovalInfo(approval)
  if (info !== null) return `允许梧岚${info.label}吗？`
  const appName = approval.appName?.trim()
  if (appName) return appName
  switch (approval.requestKind) {
    case "command":
      return "执行操作"
    case "file-change":
      return "修改文件"
    default:
      return APPROVAL_CAPTION
  }
}

/** The request in one line, for a screen reader and for when the keyboard leaves no room for the card. */
export const pendingApprovalLine = (approval: PendingApproval): string => {
  const title = pendingApprovalTitle(approval)
  return title === APPROVAL_CAPTION ? title : `${APPROVAL_CAPTION}：${title}`
}

export const VESKORA_APPROVAL_SUBTITLE = "只批准这一次，5 分钟内有效"

const RISK: Readonly<Record<VeskoraRisk, string>> = { high: "高", medium: "中", low: "低" }

export const veskoraRiskLabel = (risk: VeskoraRisk): string => `风险等级：${RISK[risk]}`

/** The whole request for screen readers, as the end of its details may say what it would do. */
export const spokenApproval = (approval: PendingApproval): string =>
  [pendingApprovalLine(approval), approval.detail, approvalWarning(approval)].filter(Boolean).join("\n")

/** A key that changes as soon as the user would approve something else, as a computer may change an open request. */
export const approvalKey = (approval: PendingApproval): string =>
  `${approval.requestId} ${spokenApproval(approval)}`

/** The choices that the app offers for a request, in the request's own order. */
export const visibleApprovalOptions = ({ options }: PendingApproval): ReadonlyArray<ProviderApprovalOption> =>
  (options ?? DEFAULT_APPROVAL_OPTIONS).flatMap((option) => {
    const label = LABELS[option.decision]
    return label === undefined ? [] : [{ ...option, label }]
  })

export const approvalWarning = (approval: PendingApproval): string | undefined =>
  visibleApprovalOptions(approval).find(({ warning }) => warning)?.warning

const CARD_LINES = 3
/** The longest detail for a card, in half Chinese characters. Three lines hold it on the smallest phone, with large text. */
const CARD_COLUMNS = 90

const columnsOf = (text: string) =>
  Array.from(text).reduce((sum, character) => sum + (character > "\u2e7f" ? 2 : 1), 0)

/** Whether the card of a list can show all of it: only what can be read there can be approved there. */
export const fitsListCard = ({ detail = "" }: PendingApproval): boolean =>
  columnsOf(detail) <= CARD_COLUMNS && detail.split(/\r?\n/).length <= CARD_LINES

const LINES_SHOWN = 4
const CHARACTERS_SHOWN = 180

/** Whether a detail is too long to be shown at once. */
export const isLongApprovalDetail = (detail: string): boolean =>
  detail.length > CHARACTERS_SHOWN || detail.split(/\r?\n/).length > LINES_SHOWN

/** How many lines of a detail are shown; undefined for all. The rest can always be opened, as it could say what is deleted. */
export const approvalDetailLines = (detail: string, isExpanded: boolean): number | undefined =>
  isLongApprovalDetail(detail) && !isExpanded ? LINES_SHOWN : undefined

export const decidedLabel = (decision: ProviderApprovalOption["decision"]): string =>
  decision === "accept" ? "已批准" : "已拒绝"
