import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { StewardInfoGroupCard } from "../cards/small/StewardInfoGroupCard"
import { assistantCardView } from "../rules/assistantCardView"
import { cleanStewardCardTitle } from "../rules/cardTitle"
import type { StewardInfoItem } from "../rules/noticeGroup"
import type { StewardPageProps } from "../screen/stewardPages"

const NOTICES = new Set(["finding", "deadline_warning", "law_change"])

type Host = Pick<StewardPageProps, "onDecide" | "onFocusProject" | "policy">

const noticeOf = (
  card: VeskoraAssistantCard,
  now: number,
  { onDecide, onFocusProject, policy }: Host
): StewardInfoItem => {
  const { badgeTone, body, kindTitle, note, projectId, title } = assistantCardView(card, now)
  return {
    id: card.id,
    badge: kindTitle,
    tone: badgeTone,
    title: cleanStewardCardTitle(title),
    detail: body.type === "quote" ? body.text : note,
    caseTitle: card.projectTitle?.trim() || null,
    ...(projectId && { onOpenCase: () => onFocusProject(projectId) }),
    ...(policy.actions && { onDismiss: () => void onDecide(card, "dismiss") })
  }
}

interface NoticesProps extends Host {
  readonly cards: ReadonlyArray<VeskoraAssistantCard>
  readonly now: number
}

/** What the steward has found, and what it warns of. */
export function Notices({ cards, now, ...host }: NoticesProps) {
  const items = cards.filter(({ kind }) => NOTICES.has(kind)).map((card) => noticeOf(card, now, host))
  return <StewardInfoGroupCard fullWidth items={items} />
}
