import { View } from "react-native"
import { StewardAskOptionList } from "../cards/ask/StewardAskOptionList"
import { StewardText } from "../look/StewardText"
import type { StewardChoiceQuestion } from "./stewardBlocks"

interface InlineChoiceBlockProps {
  readonly reason: string | null
  readonly questions: ReadonlyArray<StewardChoiceQuestion>
  /** The answer repeats its question: "是" alone could be the answer to another one. */
  readonly namesQuestion: boolean
  /** The case to which an answer will belong. Null: to none. */
  readonly caseTitle: string | null
  /** Gets what the lawyer answers with the option that she pressed. */
  readonly onSelect?: ((answer: string) => void) | undefined
}

/** What the steward offers to go on with. One tap answers. */
export function InlineChoiceBlock(props: InlineChoiceBlockProps) {
  const { caseTitle, namesQuestion, onSelect, questions, reason } = props
  return (
    <View className="gap-2.5">
      {reason !== null && (
        <StewardText size={13} color="fgSecondary">
          {reason}
        </StewardText>
      )}
      {questions.map(({ options, prompt }, place) => (
        <View key={place} className="gap-2">
          <StewardText size={14.5} weight="semibold">
            {questions.length > 1 ? `${place + 1}. ${prompt}` : prompt}
          </StewardText>
          <StewardAskOptionList
            question={prompt}
            options={options}
            chosen={[]}
            isMulti={false}
            disabled={onSelect === undefined}
            onToggle={(chosen) => {
              const { label } = options[chosen]!
              onSelect?.(namesQuestion ? `${prompt} ${label}` : label)
            }}
          />
        </View>
      ))}
      {/* The conversation is one for all cases, so the offer may be about another one. */}
      {caseTitle !== null && questions.some(({ options }) => options.length > 0) && (
        <StewardText size={12.5} color="fgMuted">
          {`点选后归入「${caseTitle}」`}
        </StewardText>
      )}
    </View>
  )
}
