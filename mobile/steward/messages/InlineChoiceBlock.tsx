import { View } from "react-native"
import { DecidingView } from "../../theme/presses/DecidingView"
import { StewardAskOptionList } from "../cards/ask/StewardAskOptionList"
import { StewardText } from "../look/StewardText"
import type { StewardChoiceQuestion } from "./stewardBlocks"

interface InlineChoiceBlockProps {
  readonly reason: string | null
  readonly questions: ReadonlyArray<StewardChoiceQuestion>
  /** True if the answer has to repeat its question, because "是" alone could answer another one too. */
  readonly namesQuestion: boolean
  /** The case that the answer will be about, or null for none. */
  readonly caseTitle: string | null
  /** Called with the text of the answer when the lawyer presses an option. */
  readonly onSelect?: ((answer: string) => void) | undefined
}

/** Questions within a message, with options to answer by one tap. */
export function InlineChoiceBlock(props: InlineChoiceBlockProps) {
  const { caseTitle, namesQuestion, onSelect, questions, reason } = props
  return (
    // One press sends the answer.
    <DecidingView className="gap-2.5">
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
      {/* The conversation covers all cases, so the question may be about another case than the one named here. */}
      {caseTitle !== null && questions.some(({ options }) => options.length > 0) && (
        <StewardText size={12.5} color="fgMuted">
          {`点选后归入「${caseTitle}」`}
        </StewardText>
      )}
    </DecidingView>
  )
}
