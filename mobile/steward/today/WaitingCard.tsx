import { useAtomValue } from "@effect/atom-react/Hooks"
import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { compareText } from "@quarnix/shared/compareText"
import { Pressable } from "react-native"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { SymbolView } from "../../theme/icons/SymbolView"
import { showTopToast } from "../../theme/overlays/topToast"
import { DecidingView } from "../../theme/presses/DecidingView"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { tryCopyTextWithHaptic } from "../../theme/text/copyText"
import { Rows } from "../../theme/views/rows/RowGroup"
import { cardName, useCardChoices } from "../cards/keptCard"
import { PlainMark } from "../cards/small/PlainMark"
import { StewardTile } from "../cards/small/StewardTile"
import { useCaseFacts } from "../cards/useCaseFacts"
import { decideCard, useIsBusy } from "../chat/pressing"
import { stewardPolicyAtom, useSaid } from "../data/stewardCells"
import { stewardsAtom } from "../data/stewardsAtom"
import { showCard } from "../desk/deskPresses"
import { useStewardRoom } from "../desk/useStewardRoom"
import { StewardText } from "../look/StewardText"
import { PageCard, PageRow, RowText } from "../pages/PageCard"
import { RowButton } from "../pages/RowButton"
import type { StewardPageProps } from "../pages/StewardPage"
import { assistantCardView } from "../rules/assistantCardView"
import type { PrimaryAction } from "../rules/cardChoices"
import { cardSymbol } from "../rules/cardSymbol"
import { cleanStewardCardTitle } from "../rules/cardTitle"
import { isQuestion } from "../rules/kinds/questions"
import { joined } from "../rules/payload"
import { DONE_MARK } from "../rules/rows"
import { confirmAction } from "./confirmAction"

const FIRST_ROWS = 3
/** The least width of a card's text, in letters. Where the button beside it leaves less, the button stands below. */
const LEAST_WIDTH = 9

const carryOut = async (
  card: VeskoraAssistantCard,
  { copy, decision, patch }: PrimaryAction,
  environmentId: string
) => {
  if (copy) {
    // A text that could not be copied cannot be sent by hand either, so its card stays undecided.
    if (!(await tryCopyTextWithHaptic(copy.text, { target: "steward message" }))) return
    showTopToast("已复制，可直接粘贴")
  }
  if (decision !== null) await decideCard(environmentId, card, decision, patch)
}

interface WaitingRowProps extends StewardPageProps {
  readonly card: VeskoraAssistantCard
  readonly now: number
}

function WaitingRow({ card, desk, now }: WaitingRowProps) {
  const { environmentId } = desk
  const policy = useAtomValue(stewardPolicyAtom(environmentId))
  const view = assistantCardView(card, now, useCaseFacts(environmentId))
  const name = cardName(environmentId, card)
  const [choices] = useCardChoices(environmentId, card, view)
  const action = confirmAction(card, view, choices, policy)
  const label = action === null ? "去确认" : action.copy ? "复制" : action.label
  const title = cleanStewardCardTitle(view.title)
  const { letterSize } = useAppearancePreferences()
  const { topPadding } = useStewardRoom(desk)
  const show = () => showCard(desk, card, topPadding)
  return (
    <DecidingView key={name}>
      <PageRow>
        <Pressable
          accessibilityRole="button"
          accessibilityHint="去对话查看"
          onPress={show}
          className="min-h-11 flex-1 flex-row items-center gap-3 active:opacity-70"
          style={{ minWidth: letterSize * LEAST_WIDTH }}
        >
          {view.receiptTile.value === DONE_MARK ? (
            <PlainMark symbol={cardSymbol(card.kind)} />
          ) : (
            <StewardTile small tile={view.receiptTile} />
          )}
          <RowText
            title={title}
            subtitle={joined([
              view.figure?.value ?? view.when,
              view.projectTitle ?? view.kindTitle,
              view.saidOn && `${view.saidOn}提出`
            ])}
            subtitleLines={3}
          />
        </Pressable>
        <RowButton
          label={label}
          look={action === null ? "plain" : "ink"}
          accessibilityLabel={`${label}：${title}`}
          disabled={useIsBusy(environmentId, card.id)}
          onPress={() => (action === null ? show() : void carryOut(card, action, environmentId))}
        />
      </PageRow>
    </DecidingView>
  )
}

/** What waits for the lawyer. The first few are decided here, the others in the conversation. */
export function WaitingCard({ desk, now }: StewardPageProps & { readonly now: number }) {
  const palette = useStewardPalette()
  const cards = useSaid(desk.environmentId, "waiting") ?? []
  const stewards = useAtomValue(stewardsAtom)
  const { topPadding } = useStewardRoom(desk)
  if (cards.length === 0) return null
  const proposals = cards.filter((card) => !isQuestion(card))
  const shown = proposals.slice(0, FIRST_ROWS)
  /** Sorted as in the conversation. */
  const rest = [...cards.filter(isQuestion), ...proposals.slice(FIRST_ROWS)].toSorted((a, b) =>
    compareText(a.createdAt, b.createdAt)
  )
  const others = stewards.filter(
    ({ environmentId, waiting }) => waiting > 0 && environmentId !== desk.environmentId
  )
  const elsewhere = others.reduce((sum, { waiting }) => sum + waiting, 0)
  const place = others.length === 1 ? others[0]!.label : "别的电脑"
  return (
    <PageCard
      icon="checkmark.circle"
      title="等你确认"
      right={joined([`${cards.length} 项`, elsewhere > 0 ? `${place}另有 ${elsewhere} 项` : null])}
    >
      <Rows>
        {shown.map((card) => (
          <WaitingRow key={card.id} card={card} now={now} desk={desk} />
        ))}
        {rest.length > 0 && (
          <PageRow>
            <Pressable
              accessibilityRole="button"
              onPress={() => showCard(desk, rest[0]!, topPadding)}
              className="-my-2 min-h-11 flex-1 flex-row items-center justify-between gap-2 active:opacity-60"
            >
              <StewardText size={13.5} weight="medium" color="signal" tabular style={{ flexShrink: 1 }}>
                {shown.length > 0
                  ? `还有 ${rest.length} 项待处理 · 去对话确认`
                  : `有 ${rest.length} 项助理提问待回复 · 去对话处理`}
              </StewardText>
              <SymbolView name="chevron.right" size={13} tintColor={palette.signal} />
            </Pressable>
          </PageRow>
        )}
      </Rows>
    </PageCard>
  )
}
