import { useAtomValue } from "@effect/atom-react/Hooks"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { View } from "react-native"
import { CasePickerSheet } from "../../cases/picker/CasePickerSheet"
import { useCaseChoices } from "../../cases/picker/useCaseChoices"
import { DecidingView } from "../../theme/presses/DecidingView"
import { StewardBubbleAsk } from "../cards/ask/StewardBubbleAsk"
import { cardName, useCardChoices } from "../cards/keptCard"
import { StewardDoingCard } from "../cards/small/StewardDoingCard"
import { StewardInfoGroupCard } from "../cards/small/StewardInfoGroupCard"
import { StewardReceiptCard } from "../cards/small/StewardReceiptCard"
import { StewardCard } from "../cards/StewardCard"
import { useCaseFacts } from "../cards/useCaseFacts"
import { findAssistantCard } from "../data/applyDecidedCard"
import { stewardPolicyAtom, stewardReachAtom, stewardSnapshotAtom } from "../data/stewardCells"
import { changeDesk, type StewardDesk, useDesk } from "../desk/stewardDesk"
import { takeBackNote, useIsDismissed } from "../dismissed/dismissedNotes"
import { assistantCardView } from "../rules/assistantCardView"
import { formatAssistantClock } from "../rules/assistantTime"
import { assistantCardActions } from "../rules/cardActions"
import { cleanStewardCardTitle } from "../rules/cardTitle"
import { compactReceiptSettledLabel, isOnlyVerb } from "../rules/receiptLabel"
import type { ChatHost } from "./chatHost"
import { answerCard, decideCard, useIsBusy } from "./pressing"
import { useNotices } from "./useNotices"

interface CardRowProps {
  readonly card: VeskoraAssistantCard
  readonly host: ChatHost
}

const CARD_WIDTH = { width: "88%" } as const

const useView = (card: VeskoraAssistantCard, { desk, now }: ChatHost) =>
  assistantCardView(card, now, useCaseFacts(desk.environmentId))

/** Opens the case of a card. Undefined where the screen shows only one case anyway. */
const useOtherCases = (desk: StewardDesk) => (useDesk(desk, "project") === null ? desk.openCase : undefined)

export function AskRow({ card, host }: CardRowProps) {
  const { environmentId } = host.desk
  const busy = useIsBusy(environmentId, card.id)
  const { v2 } = useAtomValue(stewardReachAtom(environmentId))
  const { ask, saidOn } = useView(card, host)
  const name = cardName(environmentId, card)
  return (
    ask && (
      <DecidingView key={name}>
        <StewardBubbleAsk
          name={name}
          ask={ask}
          saidOn={saidOn}
          busy={busy}
          disabled={!v2 || card.version === undefined}
          onSubmit={(optionIds, text) => answerCard(environmentId, card, optionIds, text)}
          onInputFocusChange={(_, input) => host.onInputFocus(card.id, input)}
        />
      </DecidingView>
    )
  )
}

/** Takes the place of a note that was dismissed a moment ago, and lets the lawyer undo that. */
function DismissedRow({ card, host }: CardRowProps) {
  const { environmentId } = host.desk
  const { receiptTile, title } = useView(card, host)
  return (
    <DecidingView style={CARD_WIDTH}>
      <StewardReceiptCard
        tile={receiptTile}
        title={cleanStewardCardTitle(title)}
        settledLabel="不用了"
        metaLeft={null}
        metaRight={null}
        busy={useIsBusy(host.desk.environmentId, card.id)}
        canUndo
        onUndo={() => takeBackNote(environmentId, card)}
      />
    </DecidingView>
  )
}

export function ConfirmRow({ card, host }: CardRowProps) {
  const { desk } = host
  const { environmentId } = desk
  const name = cardName(environmentId, card)
  const busy = useIsBusy(environmentId, card.id)
  const view = useView(card, host)
  const policy = useAtomValue(stewardPolicyAtom(environmentId))
  const openCase = useOtherCases(desk)
  if (useIsDismissed(environmentId, card)) return <DismissedRow card={card} host={host} />
  return (
    <DecidingView key={name} style={CARD_WIDTH}>
      <StewardCard
        name={name}
        environmentId={environmentId}
        card={card}
        view={view}
        policy={policy}
        busy={busy}
        onDecide={(...decision) => decideCard(environmentId, ...decision)}
        onFocusProject={openCase}
        onPickCase={() => changeDesk(desk, { pickingFor: card.id })}
      />
    </DecidingView>
  )
}

/**
 * All cases of the steward's computer, to choose the one that the card is about. The choice waits on the card, so the computer
 * may be away.
 */
function CardCaseSheet({ card, host }: CardRowProps) {
  const { desk } = host
  const environmentId = EnvironmentId.make(desk.environmentId)
  const cases = useCaseChoices(environmentId)
  const [{ picked }, setChoices] = useCardChoices(environmentId, card, useView(card, host))
  const onClose = () => changeDesk(desk, { pickingFor: null })
  return (
    <CasePickerSheet
      title="归到哪个案子"
      environmentId={environmentId}
      choices={cases}
      chosen={picked && { environmentId, projectId: picked.projectId }}
      onPick={({ projectId, title }) => {
        setChoices((last) => ({ ...last, picked: { projectId, title } }))
        onClose()
      }}
      onClose={onClose}
    />
  )
}

/** Chooses a case for the card in `pickingFor`, as the steward has it now: another device may have decided on it. */
export function PickedCardSheet({ host }: Pick<CardRowProps, "host">) {
  const cardId = useDesk(host.desk, "pickingFor") ?? ""
  const card = useAtomValue(
    stewardSnapshotAtom(host.desk.environmentId),
    (snapshot) => snapshot && findAssistantCard(snapshot, cardId)
  )
  return card && <CardCaseSheet card={card} host={host} />
}

export function DoingRow({ card, host, isQueued }: CardRowProps & { readonly isQueued: boolean }) {
  const { projectTitle, title } = useView(card, host)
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
  const { environmentId } = host.desk
  const view = useView(card, host)
  const policy = useAtomValue(stewardPolicyAtom(environmentId))
  const title = cleanStewardCardTitle(view.title)
  const settledLabel = card.result?.summary.trim() || "已办"
  const clock = formatAssistantClock(card.settledAt, host.now)
  return (
    <DecidingView style={CARD_WIDTH}>
      <StewardReceiptCard
        tile={view.receiptTile}
        title={title}
        settledLabel={settledLabel}
        metaLeft={view.projectTitle}
        metaRight={
          clock && isOnlyVerb(compactReceiptSettledLabel(title, settledLabel)) ? `${clock} 办妥` : clock
        }
        busy={useIsBusy(host.desk.environmentId, card.id)}
        canUndo={assistantCardActions(card, policy).undo}
        onUndo={() => void decideCard(environmentId, card, "undo")}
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
  const openCase = useOtherCases(host.desk)
  return <StewardInfoGroupCard items={useNotices(host.desk, cards, host.now, openCase)} />
}
