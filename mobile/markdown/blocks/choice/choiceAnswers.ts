import * as Schema from "effect/Schema"
import type { ChoiceBlock, ChoiceQuestion } from "../kinds/choice"

/** The options that the user chose for one question, in the order of her choice. */
const ChoiceSelection = Schema.Struct({
  optionIds: Schema.Array(Schema.String),
  /** The answer in the user's own words. It stays when she deselects that option, in case she selects it again. */
  otherText: Schema.String
})
export type ChoiceSelection = typeof ChoiceSelection.Type

/** How far the user is with the questions of a block. */
const ChoiceProgress = Schema.Struct({
  /** Index of the question that is shown. */
  index: Schema.Int,
  /** One selection for each question, in their order. Empty until the user first chooses something. */
  selections: Schema.Array(ChoiceSelection)
})
export type ChoiceProgress = typeof ChoiceProgress.Type

export const isChoiceProgress = Schema.is(ChoiceProgress)

export interface ChoiceAnswer {
  readonly questionTitle: string
  readonly labels: ReadonlyArray<string>
}

/** The answer in the user's own words, which every question offers behind its options. */
export const CHOICE_OTHER_ID = "other"

export const choiceOptionId = (index: number): string => `o${index}`

export const NOTHING_CHOSEN: ChoiceSelection = { optionIds: [], otherText: "" }

export const NO_QUESTION_ANSWERED: ChoiceProgress = { index: 0, selections: [] }

export const isChoiceQuestionComplete = ({
  optionIds,
  otherText
}: ChoiceSelection = NOTHING_CHOSEN): boolean =>
  optionIds.length > 0 && (!optionIds.includes(CHOICE_OTHER_ID) || otherText.trim() !== "")

/** Where several answers are allowed, a press turns one on or off. Otherwise it replaces the answer chosen before. */
export const toggleChoiceOption = (
  { multiSelect }: ChoiceQuestion,
  { optionIds, otherText }: ChoiceSelection = NOTHING_CHOSEN,
  id: string
): ChoiceSelection => {
  if (!multiSelect) return { optionIds: [id], otherText }
  const others = optionIds.filter((chosen) => chosen !== id)
  return { optionIds: others.length < optionIds.length ? others : [...optionIds, id], otherText }
}

/** Typing an answer of one's own also selects it. */
export const updateChoiceOtherText = (
  question: ChoiceQuestion,
  selection: ChoiceSelection = NOTHING_CHOSEN,
  otherText: string
): ChoiceSelection => {
  const isChosen = selection.optionIds.includes(CHOICE_OTHER_ID)
  return { ...(isChosen ? selection : toggleChoiceOption(question, selection, CHOICE_OTHER_ID)), otherText }
}

/** Turns selections, in the order of the questions, into answers. Null until every question has one. */
export const projectChoiceAnswers = (
  { questions }: ChoiceBlock,
  selections: ReadonlyArray<ChoiceSelection>
): ReadonlyArray<ChoiceAnswer> | null => {
  const answers: Array<ChoiceAnswer> = []
  for (const [index, { options, title }] of questions.entries()) {
    const selection = selections[index]
    if (selection === undefined || !isChoiceQuestionComplete(selection)) return null
    // Each answer is one line. On Android, a field of one line may hold several that were pasted, and shows them as one.
    const ownWords = selection.otherText.trim().replaceAll(/\s*[\r\n]\s*/g, " ")
    const labelOf = (id: string) =>
      options.find((_, option) => choiceOptionId(option) === id)?.label ?? ownWords
    answers.push({ questionTitle: title, labels: selection.optionIds.map(labelOf) })
  }
  return answers
}

// The answers go to the agent as the user's next message, in a form that agents know. After a restart, the card reads them
// back from that message.

const prefixOf = (title: string) => `${title}：`

export const formatChoiceReply = (answers: ReadonlyArray<ChoiceAnswer>): string =>
  answers.map(({ labels, questionTitle }) => prefixOf(questionTitle) + labels.join("、")).join("\n")

/** Reads answers back from a message. Null if one is missing. Two questions with the same title each have their own line. */
export const parseChoiceReplyText = (
  { questions }: ChoiceBlock,
  text: string
): ReadonlyArray<ChoiceAnswer> | null => {
  const lines = text.split(/\r\n?|\n/).map((line) => line.trim())
  const answers: Array<ChoiceAnswer> = []
  for (const { title } of questions) {
    const prefix = prefixOf(title)
    const place = lines.findIndex((line) => line.startsWith(prefix))
    const [line = prefix] = place < 0 ? [] : lines.splice(place, 1)
    const labels = line
      .slice(prefix.length)
      .trim()
      .split("、")
      .filter((label) => label !== "")
    if (labels.length === 0) return null
    answers.push({ questionTitle: title, labels })
  }
  return answers
}

export const summarizeChoiceLabels = (labels: ReadonlyArray<string>): string =>
  labels.length <= 2 ? labels.join("、") : `${labels.slice(0, 2).join("、")} 等 ${labels.length} 项`

/** The answer in the record of a decision. The user's own words are never shortened: "先保全、再调解、最后起诉". */
export const choiceRecordText = (
  { multiSelect, options }: ChoiceQuestion,
  labels: ReadonlyArray<string>
): string => {
  const isOption = (label: string) => options.some((option) => option.label === label)
  return multiSelect && labels.every(isOption) ? summarizeChoiceLabels(labels) : labels.join("、")
}
