import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { fieldsOf, isJsonObject, type JsonObject } from "@quarnix/shared/jsonFields"
import type {
  AssistantAskOption,
  AssistantAskQuestion,
  AssistantAskView,
  CardKind,
  CardReading
} from "../cardView"
import { labelIn } from "../labels"
import { isNo, joined, listOf, textOf, untapped, wordsOf } from "../payload"

const isYes = (value: unknown): boolean => Boolean(value) && !isNo(value)

/** The options that can be tapped. There are none if the value is not a list. */
const optionsOf = (given: unknown): ReadonlyArray<AssistantAskOption> =>
  !Array.isArray(given)
    ? []
    : given.flatMap((entry: unknown, position) => {
        const fields = fieldsOf(entry)
        const label = wordsOf(fields["label"], fields["title"], entry)
        if (label === "") return []
        return [
          {
            id: textOf(fields["id"], `opt-${position}`),
            label,
            hint: wordsOf(fields["hint"], fields["description"]) || null,
            ...(isYes(fields["recommended"]) && { recommended: true as const })
          }
        ]
      })

const NO_QUESTION = "（没有读出问题，请到电脑上查看）"

const questionsOf = (given: unknown): ReadonlyArray<AssistantAskQuestion> =>
  listOf(given).flatMap((asked, position) => {
    const entry = fieldsOf(asked)
    const said = wordsOf(entry["prompt"], entry["title"], entry["question"], entry["text"])
    const prompt = said || (isJsonObject(asked) ? "" : wordsOf(asked))
    const options = optionsOf(entry["options"])
    const more = untapped(entry["options"], options)
    if (prompt === "" && options.length === 0 && more === null) return []
    return [
      {
        id: textOf(entry["id"], `q-${position}`),
        title: wordsOf(entry["title"]) || null,
        prompt: joined([prompt || NO_QUESTION, more], "\n"),
        multiSelect: isYes(entry["multiSelect"]),
        allowOther: more !== null || !isNo(entry["allowOther"]),
        options
      }
    ]
  })

/**
 * Whether the questions can be answered one by one. The computer accepts that only for this kind, and needs a unique id for each
 * question.
 */
const isRun = ({ kind }: JsonObject, questions: ReadonlyArray<AssistantAskQuestion>): boolean =>
  kind === "ask_choice_questions" && new Set(questions.map(({ id }) => id)).size === questions.length

const inOneLine = ({ options, prompt }: AssistantAskQuestion): string =>
  options.length === 0 ? prompt : `${prompt}（${options.map(({ label }) => label).join("／")}）`

const PLACEHOLDERS = { date: "例如 2026-12-20", amount: "输入金额" }

/**
 * Reads a question of any kind, also one that this app doesn't know. Options that can't be tapped are added to its
 * text, and the lawyer answers in words.
 */
export const readAsk = ({ card, headline, payload }: CardReading): { readonly ask: AssistantAskView } => {
  const questions = questionsOf(payload["questions"])
  const given = card.options ?? payload["options"]
  const options = optionsOf(given)
  const isAnsweredInTurn = isRun(payload, questions)
  const more = joined(
    [
      untapped(given, options),
      ...(isAnsweredInTurn ? [] : questions.map(inOneLine)),
      card.version === undefined ? "请到电脑上回答。" : null
    ],
    "\n"
  )
  return {
    ask: {
      kind: card.kind,
      question: joined(
        [wordsOf(card.question, payload["question"], headline, !more && NO_QUESTION), more],
        "\n"
      ),
      options,
      ...(isAnsweredInTurn && questions.length > 0 && { questions }),
      allowFreeText: more !== "" || isYes(card.allowFreeText ?? payload["allowFreeText"]),
      placeholder: wordsOf(labelIn(PLACEHOLDERS, card.inputKind), payload["placeholder"], "补充一句给助理…")
    }
  }
}

export const QUESTION_KINDS = {
  ask_single: { title: "单选", read: readAsk },
  ask_multi: { title: "多选", read: readAsk },
  ask_fill: { title: "填空", read: readAsk }
} as const satisfies Readonly<Record<string, CardKind>>

/** Whether a card is answered and never approved. A newer computer may ask questions of a kind that is unknown here. */
export const isQuestion = ({
  class: cardClass,
  kind
}: Pick<VeskoraAssistantCard, "class" | "kind">): boolean =>
  cardClass === "ask" || (cardClass === "confirm" && Object.hasOwn(QUESTION_KINDS, kind))
