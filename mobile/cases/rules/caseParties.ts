import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import { caseBadge } from "../../docket/caseKindBadge"

// The parties of a case. The one that brought it is named first, also where the lawyer stands on the other side.

type Parties = VeskoraCaseOverview["parties"]
type Named = Pick<VeskoraCaseOverview, "matterType" | "parties" | "title">

const OPPOSING_LABELS: ReadonlyMap<string, string> = new Map(
  [
    ["原告方", "被告方"],
    ["原告", "被告"],
    ["申请人", "被申请人"],
    ["上诉人", "被上诉人"]
  ].flatMap(([one, other]) => [
    [one!, other!],
    [other!, one!]
  ])
)

const LABELS_AGAINST: ReadonlyMap<string, string> = new Map([
  ["plaintiff", "被告方"],
  ["defendant", "原告方"],
  ["applicant", "被申请人"],
  ["respondent", "申请人"],
  ["appellant", "被上诉人"],
  ["appellee", "上诉人"]
])

const trimmed = (text: string | null): string => text?.trim() ?? ""

/** What the other side is, by what the lawyer's own is. */
const opposingPartyRoleLabel = ({ role, roleLabel }: Pick<Parties, "role" | "roleLabel">): string | null =>
  OPPOSING_LABELS.get(trimmed(roleLabel)) ?? LABELS_AGAINST.get(trimmed(role)) ?? null

/** Whether the other side brought the case: then the lawyer's own is one of those that a 被 stands before. */
const isAnswering = (parties: Parties): boolean => {
  const opposing = opposingPartyRoleLabel(parties)
  return trimmed(parties.roleLabel).startsWith("被") || (opposing !== null && !opposing.startsWith("被"))
}

export interface CaseParty {
  readonly name: string
  readonly badge: string | null
  readonly isMine: boolean
}

const isNonLitigation = ({ matterType }: Pick<Named, "matterType">) => matterType === "non_litigation"

const caseTitle = ({ title }: Pick<Named, "title">): string => title.trim() || "案件"

/** In the order in which they are named. Empty for a matter without litigation. */
export const caseParties = (overview: Named): ReadonlyArray<CaseParty> => {
  const { parties } = overview
  if (isNonLitigation(overview)) return []
  const roleLabel = trimmed(parties.roleLabel)
  const badge = roleLabel === "" || roleLabel === "其他" ? "我方" : `我方 · ${roleLabel}`
  const mine = { name: trimmed(parties.mine), badge, isMine: true }
  const opposing = { name: trimmed(parties.opposing), badge: opposingPartyRoleLabel(parties), isMine: false }
  return (isAnswering(parties) ? [opposing, mine] : [mine, opposing]).filter(({ name }) => name !== "")
}

export const caseDetailTopBarTitle = (overview: Named): string => {
  const [first, second] = caseParties(overview)
  return first && second ? `${first.name} 诉 ${second.name}` : caseTitle(overview)
}

export type CasePartyHeader =
  | { readonly kind: "title"; readonly title: string }
  | { readonly kind: "single"; readonly party: CaseParty }
  | { readonly kind: "vs"; readonly first: CaseParty; readonly second: CaseParty }

export const casePartyHeaderModel = (overview: Named): CasePartyHeader => {
  const [first, second] = caseParties(overview)
  if (first === undefined) return { kind: "title", title: caseTitle(overview) }
  return second === undefined ? { kind: "single", party: first } : { kind: "vs", first, second }
}

/** What the case is about, over the names. */
export const caseCrumbModel = (
  overview: Pick<VeskoraCaseOverview, "causeOfAction" | "matterType" | "title">
): { readonly badge: string; readonly text: string } => {
  const cause = trimmed(overview.causeOfAction)
  return {
    badge: caseBadge(overview.title, cause),
    text: isNonLitigation(overview) ? "非诉" : cause || "案件"
  }
}

export const caseCourtNumberModel = (
  overview: Pick<VeskoraCaseOverview, "caseNumber" | "court">
): { readonly text: string; readonly copyValue: string | null } | null => {
  const [court, caseNumber] = [trimmed(overview.court), trimmed(overview.caseNumber)]
  const text = [court, caseNumber].filter(Boolean).join(" · ")
  return text === "" ? null : { text, copyValue: caseNumber || null }
}
