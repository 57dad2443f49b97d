import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { cleanStewardCardTitle } from "./cardTitle"
import type { AssistantCardViewModel } from "./cardView"
import { joined } from "./payload"

export interface StewardInfoItem {
  readonly id: string
  /** The title of the notice's kind, such as "期限预警". */
  readonly badge: string
  readonly tone: string
  readonly title: string
  readonly detail: string | null
  readonly caseTitle: string | null
  readonly onOpenCase?: (() => void) | undefined
  readonly onDismiss?: (() => void) | undefined
}

/** Kinds that report success. Other parts of the screen show them. */
const TOLD_ELSEWHERE = new Set(["progress", "receipt"])

/**
 * Whether a card is a notice, which asks for no decision. A kind that this app doesn't know counts too, because it may be a
 * warning.
 */
export const isNotice = ({ kind }: VeskoraAssistantCard): boolean => !TOLD_ELSEWHERE.has(kind)

export const noticeItem = (
  { badgeTone, body, id, kindTitle, note, projectId, projectTitle, saidOn, title }: AssistantCardViewModel,
  host: {
    readonly onFocusProject: ((projectId: string) => void) | undefined
    readonly onDismiss: (() => void) | undefined
  }
): StewardInfoItem => {
  const { onDismiss, onFocusProject } = host
  return {
    id,
    badge: kindTitle,
    tone: badgeTone,
    title: cleanStewardCardTitle(title),
    detail: joined([saidOn && `${saidOn}提醒`, body.type === "quote" ? body.text : null, note]) || null,
    caseTitle: projectTitle,
    onOpenCase: onFocusProject && projectId ? () => onFocusProject(projectId) : undefined,
    onDismiss
  }
}

const FIRST_NOTICES = 3

const caseOf = ({ caseTitle }: StewardInfoItem): string => caseTitle?.trim() ?? ""

/** Groups notices that follow one another. `items` has at least one, oldest first; the rows show the latest first. */
export const noticeGroup = (items: ReadonlyArray<StewardInfoItem>, showsAll: boolean) => {
  const latest = items.toReversed()
  const shown = showsAll ? latest : latest.slice(0, FIRST_NOTICES)
  const [first] = latest
  const ofOneCase = shown.every((item) => caseOf(item) === caseOf(first!))
  return {
    badge: latest.every(({ badge }) => badge === first!.badge) ? first!.badge : "助理提醒",
    isDanger: items.some(({ tone }) => tone === "danger"),
    newestTitle: first!.title,
    /** The case that all visible rows are about. It is named once, above them. */
    caseTitle: ofOneCase ? caseOf(first!) || null : null,
    rows: shown.map((item, index) => {
      const isNamedAbove = ofOneCase || (index > 0 && caseOf(shown[index - 1]!) === caseOf(item))
      return { item, caseTitle: isNamedAbove ? null : caseOf(item) || null }
    }),
    hidden: items.length - shown.length,
    canFold: showsAll && items.length > FIRST_NOTICES
  }
}
