import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { StewardInfoGroupCard } from "../cards/small/StewardInfoGroupCard"
import { decideCard } from "../chat/pressing"
import type { StewardPageProps } from "../pages/stewardPageProps"
import { assistantCardView } from "../rules/assistantCardView"
import { isNotice, noticeItem } from "../rules/noticeGroup"

interface NoticesProps extends Pick<StewardPageProps, "onFocusProject" | "policy" | "steward"> {
  readonly cards: ReadonlyArray<VeskoraAssistantCard>
  readonly now: number
}

/** What the steward has found, and what it warns of. */
export function Notices({ cards, now, onFocusProject, policy, steward }: NoticesProps) {
  const items = cards.filter(isNotice).map((card) =>
    noticeItem(assistantCardView(card, now), {
      onFocusProject,
      onDismiss: policy.actions ? () => void decideCard(steward.environmentId, card, "dismiss") : undefined
    })
  )
  return <StewardInfoGroupCard fullWidth items={items} />
}
