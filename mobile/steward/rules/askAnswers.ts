import * as Schema from "effect/Schema"
import type { AssistantAskOption, AssistantAskView } from "./cardView"

// A card asks one question, or several one after the other. Options are identified by their index, because the ids that a
// computer sends may repeat.

export interface AskStep {
  readonly id: string
  readonly title: string | null
  readonly prompt: string
  readonly multiSelect: boolean
  /** True if the lawyer may answer in her own words. */
  readonly allowOther: boolean
  readonly options: ReadonlyArray<AssistantAskOption>
}

/** Questions of all other kinds may need more than a tap, such as a date. */
const TAPPED = new Set(["ask_single", "ask_multi"])

/** What has no options can only be answered in words. */
const answerable = (step: AskStep): AskStep =>
  step.options.length === 0 && !step.allowOther ? { ...step, allowOther: true } : step

export const askSteps = (ask: AssistantAskView): ReadonlyArray<AskStep> => {
  const { allowFreeText, kind, options, question, questions = [] } = ask
  const alone: AskStep = {
    id: "q-0",
    title: null,
    prompt: question,
    multiSelect: kind === "ask_multi",
    allowOther: allowFreeText || !TAPPED.has(kind),
    options
  }
  return (questions.length > 0 ? questions : [alone]).map(answerable)
}

const StewardAskAnswer = Schema.Struct({
  /** The indexes of the chosen options, in the order in which the lawyer chose them. */
  chosen: Schema.Array(Schema.Int),
  otherText: Schema.String
})
export type StewardAskAnswer = typeof StewardAskAnswer.Type

export const NO_ANSWER: StewardAskAnswer = { chosen: [], otherText: "" }

/** How far the lawyer is with the questions of a card. */
const AskProgress = Schema.Struct({
  /** The index of the question that is shown. */
  reached: Schema.Int,
  /** The answers, in the order of the questions. */
  answers: Schema.Array(StewardAskAnswer)
})
export type AskProgress = typeof AskProgress.Type

export const isAskProgress = Schema.is(AskProgress)

export const NOTHING_ANSWERED: AskProgress = { reached: 0, answers: [] }

const OTHER = "other"

/** Whether an option stands for the lawyer's own words, which she then has to write. */
export const asksForText = ({ allowOther, options }: AskStep, place: number): boolean =>
  allowOther && options[place]?.id === OTHER

export const withOption = (step: AskStep, answer: StewardAskAnswer, place: number): StewardAskAnswer => {
  if (!step.multiSelect) {
    return { chosen: [place], otherText: asksForText(step, place) ? answer.otherText : "" }
  }
  const { chosen } = answer
  return {
    ...answer,
    chosen: chosen.includes(place) ? chosen.filter((each) => each !== place) : [...chosen, place]
  }
}

/** Where only one answer counts, the lawyer's own words replace the chosen option. */
export const withText = (step: AskStep, answer: StewardAskAnswer, otherText: string): StewardAskAnswer => ({
  otherText,
  chosen:
    step.multiSelect || otherText.trim() === ""
      ? answer.chosen
      : answer.chosen.filter((place) => asksForText(step, place))
})

export const isAnswered = (step: AskStep, { chosen, otherText }: StewardAskAnswer): boolean =>
  otherText.trim() !== "" || (chosen.length > 0 && !chosen.some((place) => asksForText(step, place)))

const VESKORA_MULTI_CHOICE_PREFIX = "__veskora_multi_choice__:"

/** The computer can't tell options with the same id apart. They are answered with their labels instead. */
const told = ({ options }: Pick<AskStep, "options">, places: ReadonlyArray<number>, otherText: string) => {
  const chosen = places.flatMap((place) => options[place] ?? [])
  const isOne = ({ id }: AssistantAskOption) => options.filter((each) => each.id === id).length === 1
  const named = chosen.filter((option) => !isOne(option)).map(({ label }) => label)
  return {
    optionIds: chosen.filter(isOne).map(({ id }) => id),
    text: [named.join("、"), otherText.trim()].filter(Boolean).join("\n")
  }
}

const runEntry = (step: AskStep, { chosen, otherText }: StewardAskAnswer) => {
  const { optionIds, text } = told(
    step,
    chosen.filter((place) => !asksForText(step, place)),
    otherText
  )
  return text === ""
    ? { questionId: step.id, optionIds }
    : { questionId: step.id, optionIds: [...optionIds, OTHER], otherText: text }
}

interface SentAnswer {
  readonly optionIds: ReadonlyArray<string>
  readonly text: string | null
}

/** The answer in the computer's format. The answers to several questions are sent as one text. */
export const sentAnswer = (steps: ReadonlyArray<AskStep>, answers: AskProgress["answers"]): SentAnswer => {
  const answerTo = (index: number) => answers[index] ?? NO_ANSWER
  if (steps.length > 1) {
    const entries = steps.map((step, index) => runEntry(step, answerTo(index)))
    return { optionIds: [], text: VESKORA_MULTI_CHOICE_PREFIX + JSON.stringify(entries) }
  }
  const step = steps[0]!
  const { chosen, otherText } = answerTo(0)
  const isOwnWords = !step.multiSelect && otherText.trim() !== ""
  const { optionIds, text } = told(step, isOwnWords ? [] : chosen, otherText)
  return { optionIds, text: text || null }
}

const MOST_CAPSULES = 5
const LONGEST_CAPSULE = 8

/** A few short options stand side by side; others below one another. */
export const shouldUseStewardCapsuleLayout = (options: ReadonlyArray<AssistantAskOption>): boolean =>
  options.length > 0 &&
  options.length <= MOST_CAPSULES &&
  options.every(({ hint, label }) => [...label.trim()].length <= LONGEST_CAPSULE && !hint?.trim())
