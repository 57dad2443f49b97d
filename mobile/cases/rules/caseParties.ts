import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import { caseBadge } from "../../docket/caseKindBadge"

// The parties of a case. The one that brought it is named first, also where the lawyer stands on the other side.

type Parties = VeskoraCaseOverview["parties"]
type Named = Pick<VeskoraCaseOverview, "matterType" | "parties" | "title">

/** What the two sides are called: the one that brings a case, and the one that answers. */
const SIDES: ReadonlyArray<readonly [brings: string, answers: string]> = [
  ["原告方", "被告方"],
  ["原告", "被告"],
  ["申请人", "被申请人"],
  ["上诉人", "被上诉人"],
  ["再审申请人", "再审被申请人"],
  ["申请执行人", "被执行人"]
]

const LABELS: ReadonlyMap<string, string> = new Map([
  ["plaintiff", "原告方"],
  ["defendant", "被告方"],
  ["applicant", "申请人"],
  ["respondent", "被申请人"],
  ["appellant", "上诉人"],
  ["appellee", "被上诉人"]
])

const trimmed = (text: string | null): string => text?.trim() ?? ""

interface Side {
  readonly isBringing: boolean
  /** The role of the other party, where that is known. */
  readonly opposing: string | null
}

/**
 * On which side the lawyer's own party stands, also with a second role: "上诉人（一审被告）". Null where that is not sure: a
 * 第三人 stands on neither, and a 反诉被告 has brought the case. Without a role, it counts as having brought it.
 */
const sideOf = ({ role, roleLabel }: Pick<Parties, "role" | "roleLabel">): Side | null => {
  const given = trimmed(roleLabel)
  const own = given === "" || given === "其他" ? (LABELS.get(trimmed(role)) ?? trimmed(role)) : given
  if (own === "") return { isBringing: true, opposing: null }
  // A 被告人 is accused by the state, and nobody's 被告.
  const isOnSide = (side: string) => own.startsWith(side) && own[side.length] !== "人"
  for (const [brings, answers] of SIDES) {
    if (isOnSide(brings)) return { isBringing: true, opposing: answers }
    if (isOnSide(answers)) return { isBringing: false, opposing: brings }
  }
  return null
}

export interface CaseParty {
  readonly name: string
  readonly badge: string | null
  readonly isMine: boolean
}

const isNonLitigation = ({ matterType }: Pick<Named, "matterType">) => matterType === "non_litigation"

const caseTitle = ({ title }: Pick<Named, "title">): string => title.trim() || "案件"

/** The parties, in the order in which they are named. Empty for matters without litigation, and if nobody knows who sued. */
export const caseParties = (overview: Named): ReadonlyArray<CaseParty> => {
  const { parties } = overview
  if (isNonLitigation(overview)) return []
  const roleLabel = trimmed(parties.roleLabel)
  const badge = roleLabel === "" || roleLabel === "其他" ? "我方" : `我方 · ${roleLabel}`
  const mine = { name: trimmed(parties.mine), badge, isMine: true }
  const side = sideOf(parties)
  const opposing = { name: trimmed(parties.opposing), badge: side?.opposing ?? null, isMine: false }
  const named = [mine, opposing].filter(({ name }) => name !== "")
  // The first of two parties would pass for the plaintiff. An accused has not sued the prosecutor, not even by appealing.
  const isUnknown = side === null || opposing.name.includes("检察院")
  if (isUnknown && named.length === 2) return []
  return side?.isBringing === false ? named.toReversed() : named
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

/** What the case is about, shown above the names of its parties. */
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
