import type {
  VeskoraAssistantDecision,
  VeskoraAssistantDecisionPatch
} from "@quarnix/contracts/product/assistantMethods"
import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { View } from "react-native"
import { showTopToast } from "../../theme/overlays/topToast"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { tryCopyTextWithHaptic } from "../../theme/text/copyText"
import { StewardText } from "../look/StewardText"
import { type AssistantActionPolicy, assistantCardActions } from "../rules/cardActions"
import { chosenCase, chosenScope, chosenVariant, isAmbiguous, primaryAction } from "../rules/cardChoices"
import { cleanStewardCardTitle } from "../rules/cardTitle"
import type { AssistantCardViewModel } from "../rules/cardView"
import { withWholeNumbers } from "../rules/wholeNumbers"
import { CardActionRow } from "./decision/CardActionRow"
import { CardHeader } from "./decision/CardHeader"
import { CardSources } from "./decision/CardSources"
import { CasePills } from "./decision/CasePills"
import { ConflictHits } from "./decision/ConflictHits"
import { FactsSection } from "./decision/FactsSection"
import { RowsSection } from "./decision/RowsSection"
import { ScopeSection } from "./decision/ScopeSection"
import { TriageSection } from "./decision/TriageSection"
import { useCardChoices } from "./keptCard"
import { CardPill } from "./parts/CardPill"
import { FoldedText } from "./parts/FoldedText"
import { QuoteBox } from "./parts/QuoteBox"
import { StewardCardSurface } from "./parts/StewardCardSurface"

/** Resolves to false when the decision did not go through. */
type DecideCard = (
  card: VeskoraAssistantCard,
  decision: VeskoraAssistantDecision,
  patch?: VeskoraAssistantDecisionPatch
) => Promise<unknown>

interface StewardCardProps {
  /** The card's key. It changes with each version of the card. */
  readonly name: string
  readonly environmentId: string
  readonly card: VeskoraAssistantCard
  readonly view: AssistantCardViewModel
  readonly policy: AssistantActionPolicy
  /** True while a decision on this card is being sent. */
  readonly busy: boolean
  readonly onDecide: DecideCard
  /** Absent on a screen that shows only one case. */
  readonly onFocusProject?: ((projectId: string, projectTitle: string) => void) | undefined
  /** Opens the list of all cases, to choose one that the steward does not propose. */
  readonly onPickCase: () => void
}

const NOT_UNDERSTOOD = "手机上看不全要办的内容，请到电脑上确认，或在对话里问助理。"

function Quote({ text }: { readonly text: string }) {
  return (
    <QuoteBox>
      <FoldedText size={15} lines={8} closeLabel="收起引文" text={text} />
    </QuoteBox>
  )
}

function Figure({ sub, value }: NonNullable<AssistantCardViewModel["figure"]>) {
  return (
    <View className="flex-row flex-wrap items-baseline gap-x-2.5">
      <StewardText size={23} weight="semibold" tabular>
        {value}
      </StewardText>
      {sub !== null && (
        <StewardText size={13} color="fgSecondary" style={{ flexShrink: 1 }}>
          {withWholeNumbers(sub)}
        </StewardText>
      )}
    </View>
  )
}

function CardContent(props: StewardCardProps) {
  const { busy, card, onDecide, view } = props
  const [choices, setChoices] = useCardChoices(props.environmentId, card, view)
  const choose = (next: Partial<typeof choices>) => setChoices({ ...choices, ...next })
  const chosen = { card, view, choices }
  const actions = assistantCardActions(card, props.policy)
  const primary = primaryAction(chosen, actions)
  const variant = chosenVariant(chosen)
  const pills = {
    environmentId: props.environmentId,
    chosen: chosenCase(chosen),
    selection: choices.picked,
    disabled: busy,
    onSelect: (picked: typeof choices.picked) => choose({ picked }),
    onPick: props.onPickCase
  }

  const pressPrimary = async () => {
    if (busy || primary === null) return
    const { copy, decision, patch } = primary
    if (copy && !(await tryCopyTextWithHaptic(copy.text, { target: "card" }))) return
    const isDone = decision === null || (await onDecide(card, decision, patch)) !== false
    if (copy && isDone) showTopToast(copy.toast)
  }

  return (
    <View className="gap-3">
      <View>
        <CardHeader view={view} onFocusProject={props.onFocusProject} />
        <StewardText accessibilityRole="header" size={16} weight="semibold">
          {cleanStewardCardTitle(view.title)}
        </StewardText>
      </View>
      {view.variants.length > 1 && (
        <View
          accessibilityRole="radiogroup"
          accessibilityLabel="措辞"
          className="-my-1 flex-row flex-wrap gap-x-2"
        >
          {view.variants.map((each, place) => (
            <CardPill
              key={place}
              isChoice
              label={each.label}
              filled={each === variant}
              disabled={busy}
              onPress={() => choose({ variant: place })}
            />
          ))}
        </View>
      )}
      {view.figure && <Figure {...view.figure} />}
      {variant && (
        <QuoteBox>
          <StewardText size={15}>{variant.text}</StewardText>
        </QuoteBox>
      )}
      {variant === null && view.body.type === "quote" && <Quote text={view.body.text} />}
      {variant === null && view.body.type === "rows" && <RowsSection body={view.body} />}
      {view.conflictHits.length > 0 && <ConflictHits hits={view.conflictHits} />}
      {view.facts.length > 0 && (
        <FactsSection
          facts={view.facts}
          accepted={choices.facts}
          disabled={busy}
          onChange={(facts) => choose({ facts })}
        />
      )}
      {view.triage && (
        <TriageSection
          {...pills}
          view={view}
          actions={choices.triageActions}
          onChange={(triageActions) => choose({ triageActions })}
        />
      )}
      {view.autonomyFlow && (
        <ScopeSection
          view={view}
          scope={chosenScope(chosen)}
          disabled={busy}
          onChange={(scope) => choose({ scope })}
        />
      )}
      {view.noteFile && (
        <View className="gap-1.5">
          <StewardText size={13} color="fgMuted">
            {view.noteFile.label}
          </StewardText>
          <CasePills {...pills} candidates={view.noteFile.candidates} />
        </View>
      )}
      {view.note !== null && (
        <FoldedText
          size={13}
          color={view.noteTone === "danger" ? "danger" : "fgSecondary"}
          lines={3}
          text={view.note}
        />
      )}
      {(view.isUnclear || isAmbiguous(chosen)) && card.status !== "done" && (
        <StewardText size={13} color="fgSecondary">
          {NOT_UNDERSTOOD}
        </StewardText>
      )}
      {view.saidOn !== null && (
        <StewardText size={12.5} color="fgMuted">
          {withWholeNumbers(`${view.saidOn}提出`)}
        </StewardText>
      )}
      {view.sources.length > 0 && <CardSources sources={view.sources} />}
      <CardActionRow
        title={cleanStewardCardTitle(view.title)}
        busy={busy}
        canDefer={actions.defer}
        primary={primary}
        comesBack={view.comesBack}
        onPrimary={() => void pressPrimary()}
        onDismiss={() => void onDecide(card, "dismiss")}
        onSnooze={(snoozeUntil) => void onDecide(card, "snooze", { snoozeUntil })}
      />
    </View>
  )
}

/** Something that the steward wants to do, and what the lawyer says to it. */
export function StewardCard(props: StewardCardProps) {
  return (
    <StewardCardSurface
      radius={VESKORA_RADIUS.card}
      opacity={props.busy ? 0.62 : 1}
      contentStyle={{ paddingHorizontal: 16, paddingTop: 4, paddingBottom: 16 }}
    >
      {/* The key makes another version of the card begin with everything folded. */}
      <CardContent key={props.name} {...props} />
    </StewardCardSurface>
  )
}
