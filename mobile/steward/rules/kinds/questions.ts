import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { fieldsOf, type JsonObject } from "@quarnix/shared/jsonFields"
import type {
  AssistantAskOption,
  AssistantAskQuestion,
  AssistantAskView,
  CardKind,
  CardReading
} from "../cardView"
import { labelIn } from "../labels"
import { entriesOf, listOf, textOf, wordsOf } from "../payload"

const optionsOf = (value: unknown): ReadonlyArray<AssistantAskOption> =>
  listOf(value).flatMap((entry, position) => {
    const fields = fieldsOf(entry)
    const label = wordsOf(fields["label"], fields["title"], entry)
    if (label === "") return []
    return [
      {
        id: textOf(fields["id"], `opt-${position}`),
        label,
        hint: wordsOf(fields["hint"], fields["description"]) || null,
        ...(Boolean(fields["recommended"]) && { recommended: true as const })
      }
    ]
  })

const NO_QUESTION = "（没有读出问题，请到电脑上查看）"

const questionsOf = ({ kind, questions }: JsonObject): ReadonlyArray<AssistantAskQuestion> =>
  kind !== "ask_choice_questions"
    ? []
    : entriesOf(questions).flatMap((entry, position) => {
        const prompt = wordsOf(entry["prompt"], entry["title"])
        const options = optionsOf(entry["options"])
        if (prompt === "" && options.length === 0) return []
        return [
          {
            id: textOf(entry["id"], `q-${position}`),
            title: wordsOf(entry["title"]) || null,
            prompt: prompt || NO_QUESTION,
            multiSelect: Boolean(entry["multiSelect"]),
            allowOther: entry["allowOther"] !== false,
            options
          }
        ]
      })

const PLACEHOLDERS = { date: "例如 2026-12-20", amount: "输入金额" }

/** Every kind of question has what is read here, also one that this app doesn't know. */
export const readAsk = ({ card, headline, payload }: CardReading): { readonly ask: AssistantAskView } => {
  const questions = questionsOf(payload)
  return {
    ask: {
      kind: card.kind,
      question: wordsOf(card.question, payload["question"], headline, NO_QUESTION),
      options: optionsOf(card.options ?? payload["options"]),
      ...(questions.length > 0 && { questions }),
      allowFreeText: Boolean(card.allowFreeText ?? payload["allowFreeText"]),
      placeholder: wordsOf(labelIn(PLACEHOLDERS, card.inputKind), payload["placeholder"], "补充一句给助理…")
    }
  }
}

export const QUESTION_KINDS = {
  ask_single: { title: "单选", read: readAsk },
  ask_multi: { title: "多选", read: readAsk },
  ask_fill: { title: "填空", read: readAsk }
} as const satisfies Readonly<Record<string, CardKind>>

/** It is answered, and never approved. A newer computer may ask in ways that have no name here. */
export const isQuestion = ({
  class: cardClass,
  kind
}: Pick<VeskoraAssistantCard, "class" | "kind">): boolean =>
  cardClass === "ask" || (cardClass === "confirm" && Object.hasOwn(QUESTION_KINDS, kind))
