import { useEffect, useEffectEvent, useRef, useState } from "react"
import { Pressable, View } from "react-native"
import { useKeptState } from "../../../kept/useKeptState"
import { tick } from "../../../platform/screen/tick"
import { catchSecondTap } from "../../../theme/presses/pressGuard"
import { VESKORA_RADIUS } from "../../../theme/steward/tokens"
import { Button } from "../../../theme/views/Button"
import { StewardText } from "../../look/StewardText"
import { useStewardTextScale } from "../../look/textScale"
import {
  askSteps,
  type AskStep,
  asksForText,
  isAnswered,
  isAskProgress,
  NO_ANSWER,
  NOTHING_ANSWERED,
  sentAnswer,
  type StewardAskAnswer,
  withOption,
  withText
} from "../../rules/askAnswers"
import type { AssistantAskView } from "../../rules/cardView"
import { joined } from "../../rules/payload"
import { withWholeNumbers } from "../../rules/wholeNumbers"
import { StewardCardSurface } from "../parts/StewardCardSurface"
import { type AskInput, AskTextField } from "./AskTextField"
import { StewardAskOptionList } from "./StewardAskOptionList"

interface StewardBubbleAskProps {
  /** The key under which the answers are stored until all of them are sent. */
  readonly name: string
  readonly ask: AssistantAskView
  /** The day on which the question was asked, or null if that was today. */
  readonly saidOn?: string | null
  /** True while an answer is being sent. */
  readonly busy: boolean
  /** True if the computer accepts no answers from a phone. */
  readonly disabled: boolean
  /** Resolves to false if the computer did not accept the answer. The lawyer can then answer again. */
  readonly onSubmit: (
    optionIds: ReadonlyArray<string>,
    text: string | null
  ) => boolean | void | Promise<boolean | void>
  /** Called with the focused field, which has to stay above the keyboard. */
  readonly onInputFocusChange?: (focused: boolean, input: AskInput | null) => void
}

const submitLabel = (isLast: boolean, chosen: number): string => {
  if (!isLast) return "下一题"
  return chosen > 0 ? `确认所选（${chosen} 项）` : "确认提交"
}

interface RunProgressProps {
  readonly step: AskStep
  readonly index: number
  readonly count: number
  readonly onBack: () => void
}

function RunProgress({ count, index, onBack, step }: RunProgressProps) {
  const place = `第 ${index + 1} / ${count} 题`
  return (
    <View className="min-h-7 flex-row items-center justify-between gap-3">
      <StewardText size={12.5} color="fgMuted" tabular style={{ flexShrink: 1 }}>
        {joined([place, step.title === step.prompt ? null : step.title])}
      </StewardText>
      {index > 0 && (
        <Pressable
          accessibilityRole="button"
          onPress={onBack}
          className="-my-2 min-h-11 min-w-11 items-center justify-center active:opacity-60"
        >
          <StewardText size={13} weight="medium" color="signal">
            上一题
          </StewardText>
        </Pressable>
      )}
    </View>
  )
}

/** A question to the lawyer, or several in a run. */
export function StewardBubbleAsk(props: StewardBubbleAskProps) {
  const { ask, busy, disabled, name, onInputFocusChange, onSubmit, saidOn } = props
  const scale = useStewardTextScale()
  const input = useRef<AskInput>(null)
  const hasFocus = useRef(false)
  const [{ answers, reached }, setProgress] = useKeptState(name, isAskProgress, NOTHING_ANSWERED)
  /** An answer that one tap gives and sends. It is not stored, or it would look sent when it did not arrive. */
  const [tapped, setTapped] = useState<StewardAskAnswer | null>(null)
  const steps = askSteps(ask)
  const index = Math.max(0, Math.min(reached, steps.length - 1))
  const step = steps[index]!
  const isRun = steps.length > 1
  const isLast = index === steps.length - 1
  const isInactive = busy || disabled
  const answer = tapped ?? answers[index] ?? NO_ANSWER
  const canConfirm = step.multiSelect && (answer.chosen.length > 0 || answer.otherText.trim() !== "")

  const goTo = (next: number) => setProgress((last) => ({ ...last, reached: next }))
  const keep = (next: StewardAskAnswer) => {
    const kept = steps.map((_, place) => (place === index ? next : (answers[place] ?? NO_ANSWER)))
    setProgress({ reached, answers: kept })
    return kept
  }

  /** Goes on to the next question, or sends what was answered. */
  const goOn = async (given: StewardAskAnswer) => {
    const kept = keep(given)
    if (!isLast) {
      catchSecondTap()
      return goTo(index + 1)
    }
    const { optionIds, text } = sentAnswer(steps, kept)
    await onSubmit(optionIds, text)
  }

  const sendTap = async (given: StewardAskAnswer) => {
    setTapped(given)
    const { optionIds, text } = sentAnswer(steps, [given])
    if ((await onSubmit(optionIds, text)) === false) setTapped(null)
  }

  const handleToggleOpt = (place: number) => {
    if (isInactive) return
    tick()
    const next = withOption(step, answer, place)
    if (!step.multiSelect && !asksForText(step, place)) return void (isRun ? goOn(next) : sendTap(next))
    keep(next)
    if (asksForText(step, place) && next.chosen.includes(place)) input.current?.focus()
  }

  const handleSubmitStep = () => {
    if (!isInactive && isAnswered(step, answer)) void goOn(answer)
  }

  const tellFocus = (focused: boolean) => {
    hasFocus.current = focused
    onInputFocusChange?.(focused, focused ? input.current : null)
  }
  const tellGone = useEffectEvent(() => {
    if (hasFocus.current) onInputFocusChange?.(false, null)
  })
  useEffect(() => () => tellGone(), [])

  return (
    <StewardCardSurface
      variant="tray"
      radius={VESKORA_RADIUS["4xl"]}
      opacity={busy ? 0.65 : 1}
      style={{ alignSelf: "flex-start", width: "88%" }}
      contentStyle={{ padding: 14, gap: 10 }}
    >
      {isRun && <RunProgress step={step} index={index} count={steps.length} onBack={() => goTo(index - 1)} />}
      <StewardText
        weight="semibold"
        style={{ fontSize: scale.bubbleFontSize, lineHeight: scale.bubbleLineHeight }}
      >
        {step.prompt}
      </StewardText>
      {saidOn && (
        <StewardText size={12.5} color="fgMuted">
          {withWholeNumbers(`${saidOn}提问`)}
        </StewardText>
      )}
      {step.multiSelect && (
        <StewardText size={12.5} color="fgMuted">
          可多选，选好后点下方确认
        </StewardText>
      )}
      <StewardAskOptionList
        question={step.prompt}
        options={step.options}
        chosen={answer.chosen}
        isMulti={step.multiSelect}
        disabled={isInactive}
        onToggle={handleToggleOpt}
      />
      {canConfirm && (
        <Button
          label={submitLabel(isLast, answer.chosen.length)}
          disabled={isInactive || !isAnswered(step, answer)}
          onPress={handleSubmitStep}
        />
      )}
      {step.allowOther && (
        <AskTextField
          ref={input}
          value={answer.otherText}
          placeholder={ask.placeholder || "输入补充内容…"}
          disabled={isInactive}
          leadsOn={!isLast}
          onChange={(text) => keep(withText(step, answer, text))}
          onSend={handleSubmitStep}
          onFocusChange={tellFocus}
          onMove={() => hasFocus.current && tellFocus(true)}
        />
      )}
      {disabled && (
        <StewardText size={12.5} color="fgMuted">
          请升级电脑端梧岚后即可在手机直接回复
        </StewardText>
      )}
    </StewardCardSurface>
  )
}
