import { useAtomValue } from "@effect/atom-react/Hooks"
import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { useCaseFacts } from "../cards/useCaseFacts"
import { stewardPolicyAtom } from "../data/stewardCells"
import type { StewardDesk } from "../desk/stewardDesk"
import { assistantCardView } from "../rules/assistantCardView"
import { noticeItem, type StewardInfoItem } from "../rules/noticeGroup"
import { decideCard } from "./pressing"

/** What the steward has noticed, with what can be done about it. */
export const useNotices = (
  { environmentId }: StewardDesk,
  cards: ReadonlyArray<VeskoraAssistantCard>,
  now: number,
  /** Undefined on a screen that shows only one case. */
  openCase: ((projectId: string) => void) | undefined
): ReadonlyArray<StewardInfoItem> => {
  const facts = useCaseFacts(environmentId)
  const { actions } = useAtomValue(stewardPolicyAtom(environmentId))
  return cards.map((card) =>
    noticeItem(assistantCardView(card, now, facts), {
      onFocusProject: openCase,
      onDismiss: actions ? () => void decideCard(environmentId, card, "dismiss") : undefined
    })
  )
}
