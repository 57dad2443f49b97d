import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { View } from "react-native"
import { StewardBubbleAsk } from "../cards/ask/StewardBubbleAsk"
import { StewardDoingCard } from "../cards/small/StewardDoingCard"
import { StewardInfoGroupCard } from "../cards/small/StewardInfoGroupCard"
import { StewardReceiptCard } from "../cards/small/StewardReceiptCard"
import { StewardCard } from "../cards/StewardCard"
import { assistantCardView } from "../rules/assistantCardView"
import { formatAssistantClock } from "../rules/assistantTime"
import { assistantCardActions } from "../rules/cardActions"
import type { CaseSelection } from "../rules/cardChoices"
import { cleanStewardCardTitle } from "../rules/cardTitle"
import { noticeItem } from "../rules/noticeGroup"
import { doneRowView } from "../rules/rowViews"
import type { ChatHost } from "./chatHost"
import { choiceKey } from "./chatRows"
import { answerCard, decideCard, useIsBusy } from "./pressing"

interface CardRowProps {
  readonly card: VeskoraAssistantCard
  readonly host: ChatHost
}

const CARD_WIDTH = { width: "88%" } as const

const viewOf = (card: VeskoraAssistantCard, { causes, now }: ChatHost) =>
  assistantCardView(card, now, { causeOfAction: (projectId) => causes[projectId] })

export function AskRow({ card, host }: CardRowProps) {
  const busy = useIsBusy(host.steward, card.id)
  const { ask } = viewOf(card, host)
  return (
    ask && (
      <StewardBubbleAsk
        key={choiceKey(card)}
        ask={ask}
        busy={busy}
        disabled={!host.steward.v2}
        onSubmit={(optionIds, text) => answerCard(host.steward.environmentId, card, optionIds, text)}
        onInputFocusChange={(_, input) => host.onInputFocus(card.id, input)}
      />
    )
  )
}

export function ConfirmRow({
  card,
  host,
  selection
}: CardRowProps & { readonly selection: CaseSelection | null }) {
  return (
    <View style={CARD_WIDTH}>
      <StewardCard
        card={card}
        view={viewOf(card, host)}
        policy={host.policy}
        busy={useIsBusy(host.steward, card.id)}
        noteSelection={selection}
        onDecide={(...decision) => decideCard(host.steward.environmentId, ...decision)}
        onFocusProject={host.onFocusProject}
        onPickNote={() => host.onPickCase(choiceKey(card))}
        onSelectNote={(chosen) => host.onSelectCase(choiceKey(card), chosen)}
      />
    </View>
  )
}

export function DoingRow({ card, host, isQueued }: CardRowProps & { readonly isQueued: boolean }) {
  const { projectTitle, title } = viewOf(card, host)
  return (
    <View style={CARD_WIDTH}>
      <StewardDoingCard
        title={cleanStewardCardTitle(title)}
        progress={card.progress}
        metaLeft={projectTitle}
        isQueued={isQueued}
      />
    </View>
  )
}

export function ReceiptRow({ card, host }: CardRowProps) {
  const view = viewOf(card, host)
  const title = cleanStewardCardTitle(view.title)
  const settledLabel = card.result?.summary.trim() || "已办"
  const clock = formatAssistantClock(card.settledAt, host.now)
  return (
    <View style={CARD_WIDTH}>
      <StewardReceiptCard
        tile={view.receiptTile}
        title={title === "" || title === settledLabel ? doneRowView(card, host.now).title : title}
        settledLabel={settledLabel}
        metaLeft={view.projectTitle}
        metaRight={clock && `${clock} 办妥`}
        busy={useIsBusy(host.steward, card.id)}
        canUndo={assistantCardActions(card, host.policy).undo}
        onUndo={() => void decideCard(host.steward.environmentId, card, "undo")}
      />
    </View>
  )
}

export function NoticesRow({
  cards,
  host
}: {
  readonly cards: ReadonlyArray<VeskoraAssistantCard>
  readonly host: ChatHost
}) {
  const { onFocusProject, policy, steward } = host
  const items = cards.map((card) =>
    noticeItem(viewOf(card, host), {
      onFocusProject,
      onDismiss: policy.actions ? () => void decideCard(steward.environmentId, card, "dismiss") : undefined
    })
  )
  return <StewardInfoGroupCard items={items} />
}
