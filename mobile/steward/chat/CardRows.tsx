import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { View } from "react-native"
import { CaptureCaseSheet } from "../../capture/cases/CaptureCaseSheet"
import { DecidingView } from "../../theme/presses/DecidingView"
import { StewardBubbleAsk } from "../cards/ask/StewardBubbleAsk"
import { cardName, useCardChoices } from "../cards/keptCard"
import { StewardDoingCard } from "../cards/small/StewardDoingCard"
import { StewardInfoGroupCard } from "../cards/small/StewardInfoGroupCard"
import { StewardReceiptCard } from "../cards/small/StewardReceiptCard"
import { StewardCard } from "../cards/StewardCard"
import { takeBackNote, useIsDismissed } from "../dismissed/dismissedNotes"
import { assistantCardView } from "../rules/assistantCardView"
import { formatAssistantClock } from "../rules/assistantTime"
import { assistantCardActions } from "../rules/cardActions"
import { cleanStewardCardTitle } from "../rules/cardTitle"
import { noticeItem } from "../rules/noticeGroup"
import { doneRowView } from "../rules/rowViews"
import type { ChatHost } from "./chatHost"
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
  const name = cardName(host.steward.environmentId, card)
  return (
    ask && (
      <DecidingView key={name}>
        <StewardBubbleAsk
          name={name}
          ask={ask}
          busy={busy}
          disabled={!host.steward.v2}
          onSubmit={(optionIds, text) => answerCard(host.steward.environmentId, card, optionIds, text)}
          onInputFocusChange={(_, input) => host.onInputFocus(card.id, input)}
        />
      </DecidingView>
    )
  )
}

/** In the place of a note that was dismissed a moment ago. */
function DismissedRow({ card, host }: CardRowProps) {
  const { environmentId } = host.steward
  const { receiptTile, title } = viewOf(card, host)
  return (
    <DecidingView style={CARD_WIDTH}>
      <StewardReceiptCard
        tile={receiptTile}
        title={cleanStewardCardTitle(title)}
        settledLabel="不用了"
        metaLeft={null}
        metaRight={null}
        busy={useIsBusy(host.steward, card.id)}
        canUndo
        onUndo={() => takeBackNote(environmentId, card)}
      />
    </DecidingView>
  )
}

export function ConfirmRow({ card, host }: CardRowProps) {
  const { environmentId } = host.steward
  const name = cardName(environmentId, card)
  const busy = useIsBusy(host.steward, card.id)
  if (useIsDismissed(environmentId, card)) return <DismissedRow card={card} host={host} />
  return (
    <DecidingView key={name} style={CARD_WIDTH}>
      <StewardCard
        name={name}
        card={card}
        view={viewOf(card, host)}
        policy={host.policy}
        busy={busy}
        onDecide={(...decision) => decideCard(environmentId, ...decision)}
        onFocusProject={host.onFocusProject}
        onPickCase={() => host.onPickCase(card)}
      />
    </DecidingView>
  )
}

/** All cases, to choose the one that the card is about. */
export function CardCaseSheet({ card, host, onClose }: CardRowProps & { readonly onClose: () => void }) {
  const { environmentId } = host.steward
  const [{ picked }, setChoices] = useCardChoices(cardName(environmentId, card), viewOf(card, host))
  return (
    <CaptureCaseSheet
      title="归到哪个案子"
      environmentId={environmentId}
      chosen={picked && { environmentId, projectId: picked.projectId }}
      onPick={({ projectId, title }) => {
        setChoices((last) => ({ ...last, picked: { projectId, title } }))
        onClose()
      }}
      onClose={onClose}
    />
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
    <DecidingView style={CARD_WIDTH}>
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
    </DecidingView>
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
