import { useRef, useState } from "react"
import { Keyboard, View } from "react-native"
import { useKeptState } from "../../../kept/useKeptState"
import { AppText } from "../../../theme/text/AppText"
import { SpokenAlert } from "../../../theme/views/SpokenAlert"
import {
  CHOICE_OTHER_ID,
  type ChoiceAnswer,
  choiceOptionId,
  type ChoiceSelection,
  isChoiceProgress,
  isChoiceQuestionComplete,
  NO_QUESTION_ANSWERED,
  NOTHING_CHOSEN,
  projectChoiceAnswers,
  toggleChoiceOption,
  updateChoiceOtherText
} from "../../blocks/choice/choiceAnswers"
import { plainInlineText } from "../../blocks/inlineMarks"
import type { ChoiceBlock } from "../../blocks/kinds/choice"
import {
  QuestionActionArea,
  QuestionCustomInput,
  QuestionHeaderLabel,
  QuestionOptions,
  questionPrimaryLabel,
  QuestionProgressText
} from "../questions/QuestionCardKit"
import { RichCard, RichInlineText } from "../RichCard"
import { TONE_TEXT_CLASS } from "../tones"

const FAILED = "提交失败，选择已保留，请重试。"

export interface ChoiceEditingCardProps {
  /** The name under which the chosen answers are kept until they are sent. */
  readonly name: string
  readonly block: ChoiceBlock
  /** False while the reply that asks is still being written. */
  readonly interactive: boolean
  /** Tells whether the answers were sent. */
  readonly onSubmit: (answers: ReadonlyArray<ChoiceAnswer>) => Promise<boolean>
}

/** Asks the questions of a block one after the other. */
export function ChoiceEditingCard({ block, interactive, name, onSubmit }: ChoiceEditingCardProps) {
  const { questions, reason } = block
  const [{ index: reached, selections }, setProgress, forget] = useKeptState(
    name,
    isChoiceProgress,
    NO_QUESTION_ANSWERED
  )
  /** True once the user chose to answer in her own words. No keyboard must open for a card that only scrolls into view. */
  const [opensKeyboard, setOpensKeyboard] = useState(false)
  const [isSubmitting, setIsSubmitting] = useState(false)
  const [hasFailed, setHasFailed] = useState(false)
  const isSending = useRef(false)

  const index = Math.max(0, Math.min(reached, questions.length - 1))
  const question = questions[index]!
  const selection = selections[index]
  const isComplete = isChoiceQuestionComplete(selection)
  const isLast = index === questions.length - 1
  const isDisabled = !interactive || isSubmitting

  const goTo = (next: number) => setProgress((last) => ({ ...last, index: next }))
  const select = (change: (last: ChoiceSelection | undefined) => ChoiceSelection) =>
    setProgress((last) => ({
      index,
      selections: questions.map((_, place) => {
        const selected = last.selections[place]
        return place === index ? change(selected) : (selected ?? NOTHING_CHOSEN)
      })
    }))
  const press = (id: string) => {
    setHasFailed(false)
    setOpensKeyboard(id === CHOICE_OTHER_ID)
    select((last) => toggleChoiceOption(question, last, id))
  }

  const submit = async () => {
    const answers = projectChoiceAnswers(block, selections)
    // A second quick press can come before the button is disabled.
    if (answers === null || isSending.current) return
    isSending.current = true
    setIsSubmitting(true)
    setHasFailed(false)
    Keyboard.dismiss()
    const isSent = await onSubmit(answers).catch(() => false)
    isSending.current = false
    setIsSubmitting(false)
    setHasFailed(!isSent)
    if (isSent) forget()
  }
  const goOn = () => {
    if (!isComplete || isDisabled) return
    if (isLast) void submit()
    else goTo(index + 1)
  }

  const isChosen = (id: string) => selection?.optionIds.includes(id) ?? false
  return (
    <RichCard accessibilityLabel={`需要你来定：${plainInlineText(reason)}`} className="gap-3">
      <View className="flex-row items-baseline gap-3">
        <RichInlineText text={reason} className="min-w-0 flex-1 font-orvel-bold text-base" />
        {questions.length > 1 && <QuestionProgressText index={index + 1} total={questions.length} />}
      </View>
      <View className="gap-0.5">
        <QuestionHeaderLabel>{question.title}</QuestionHeaderLabel>
        <RichInlineText text={question.prompt} className="text-base" />
        {question.multiSelect && <AppText className="text-xs text-foreground-muted">可多选</AppText>}
      </View>
      <QuestionOptions
        // Each question has a field of its own.
        key={index}
        name={question.title}
        role={question.multiSelect ? "checkbox" : "radio"}
        disabled={isDisabled}
        options={[
          ...question.options.map((option, place) => {
            const id = choiceOptionId(place)
            return { ...option, key: id, selected: isChosen(id), onPress: () => press(id) }
          }),
          {
            key: CHOICE_OTHER_ID,
            label: "其他安排",
            selected: isChosen(CHOICE_OTHER_ID),
            onPress: () => press(CHOICE_OTHER_ID),
            content: isChosen(CHOICE_OTHER_ID) && (
              <QuestionCustomInput
                accessibilityLabel="你的安排"
                autoFocus={opensKeyboard}
                editable={!isDisabled}
                value={selection?.otherText ?? ""}
                onChangeText={(text) => select((last) => updateChoiceOtherText(question, last, text))}
                onSubmitEditing={goOn}
                className="mx-2.5 mb-2.5"
              />
            )
          }
        ]}
      />
      {hasFailed && (
        <AppText accessibilityRole="alert" className={`text-sm ${TONE_TEXT_CLASS.red}`}>
          {FAILED}
          <SpokenAlert text={FAILED} />
        </AppText>
      )}
      <QuestionActionArea
        hint={interactive ? undefined : "回答结束后可选择"}
        onPrevious={interactive && index > 0 ? () => goTo(index - 1) : undefined}
        previousDisabled={isSubmitting}
        primaryBusy={isSubmitting}
        primaryDisabled={!isComplete || isDisabled}
        primaryLabel={questionPrimaryLabel(isSubmitting, isLast)}
        onPrimary={goOn}
      />
    </RichCard>
  )
}
