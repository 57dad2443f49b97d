import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { SHOWCASE_NOW } from "@quarnix/shared/steward-samples/stewardSample"
import { STEWARD_SAMPLES } from "@quarnix/shared/steward-samples/stewardSamples"
import { keptName } from "../../kept/keptStore"
import { showTopToast } from "../../theme/overlays/topToast"
import { StewardBubbleAsk } from "../cards/ask/StewardBubbleAsk"
import { StewardReceiptCard } from "../cards/small/StewardReceiptCard"
import { StewardCard } from "../cards/StewardCard"
import { assistantCardView } from "../rules/assistantCardView"
import type { AssistantActionPolicy } from "../rules/cardActions"
import { cleanStewardCardTitle } from "../rules/cardTitle"
import { SHOWCASE, type ShowcaseDecisions } from "./useShowcaseDecisions"

const KINDS = STEWARD_SAMPLES.flatMap(({ card }) => card?.kind ?? [])

/** What a computer allows that accepts all decisions from a phone. */
const SHOWCASE_POLICY: AssistantActionPolicy = { actions: true, approveKinds: KINDS, undoKinds: KINDS }

interface ShowcaseCardProps {
  readonly card: VeskoraAssistantCard
  readonly kindLabel: string
  readonly decisions: ShowcaseDecisions
}

/** A sample card on which everything can be tried. What is decided turns into a receipt. */
export function ShowcaseCard({ card, decisions, kindLabel }: ShowcaseCardProps) {
  const { id } = card
  const view = assistantCardView(card, SHOWCASE_NOW)
  const name = keptName(SHOWCASE, id)
  const receipt = { metaRight: "刚刚", busy: false, canUndo: true }
  if (view.ask !== null) {
    const { ask } = view
    const answer = decisions.answered[id]
    return answer === undefined ? (
      <StewardBubbleAsk
        name={name}
        ask={ask}
        busy={false}
        disabled={false}
        onSubmit={(optionIds, text) => decisions.answer(id, ask, optionIds, text)}
      />
    ) : (
      <StewardReceiptCard
        {...receipt}
        title={ask.question}
        settledLabel={`已作答：${answer}`}
        tile={{ unit: "问答", value: "✓", tone: "ok" }}
        metaLeft={kindLabel}
        onUndo={() => decisions.forgetAnswer(id)}
      />
    )
  }
  const decided = decisions.decided[id]
  return decided === undefined ? (
    <StewardCard
      name={name}
      environmentId={SHOWCASE}
      card={card}
      view={view}
      policy={SHOWCASE_POLICY}
      busy={false}
      onDecide={decisions.decide}
      onFocusProject={(_, projectTitle) => showTopToast(`本案态演示：${projectTitle}`)}
      onPickCase={() => showTopToast("真实模式下点击这里从案件列表挑选归属")}
    />
  ) : (
    <StewardReceiptCard
      {...receipt}
      title={cleanStewardCardTitle(view.title)}
      settledLabel={decided}
      tile={view.receiptTile}
      metaLeft={view.projectTitle ?? kindLabel}
      onUndo={() => void decisions.decide(card, "undo")}
    />
  )
}
