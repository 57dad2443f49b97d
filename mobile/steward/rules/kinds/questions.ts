import type { JsonObject } from "@quarnix/shared/jsonFields"
import type {
  AssistantAskOption,
  AssistantAskQuestion,
  AssistantAskView,
  CardKind,
  CardReading
} from "../cardView"
import { labelIn } from "../labels"
import { entriesOf, textOf } from "../payload"

const optionsOf = (value: unknown): ReadonlyArray<AssistantAskOption> =>
  entriesOf(value).flatMap((entry, position) => {
    const label = textOf(entry["label"], entry["title"])
    if (label === "") return []
    return [
      {
        id: textOf(entry["id"], `opt-${position}`),
        label,
        hint: textOf(entry["hint"], entry["description"]) || null,
        ...(Boolean(entry["recommended"]) && { recommended: true as const })
      }
    ]
  })

const questionsOf = ({ kind, questions }: JsonObject): ReadonlyArray<AssistantAskQuestion> =>
  kind !== "ask_choice_questions"
    ? []
    : entriesOf(questions).flatMap((entry, position) => {
        const prompt = textOf(entry["prompt"], entry["title"])
        const options = optionsOf(entry["options"])
        if (prompt === "" || options.length === 0) return []
        return [
          {
            id: textOf(entry["id"], `q-${position}`),
            title: textOf(entry["title"]) || null,
            prompt,
            multiSelect: Boolean(entry["multiSelect"]),
            allowOther: entry["allowOther"] !== false,
            options
          }
        ]
      })

const PLACEHOLDERS = { date: "例如 2026-12-20", amount: "输入金额" }

const readAsk = ({ card, headline, payload }: CardReading): { readonly ask: AssistantAskView } => {
  const questions = questionsOf(payload)
  return {
    ask: {
      kind: card.kind,
      question: textOf(card.question, payload["question"], headline),
      options: optionsOf(card.options ?? payload["options"]),
      ...(questions.length > 0 && { questions }),
      allowFreeText: Boolean(card.allowFreeText ?? payload["allowFreeText"]),
      placeholder: textOf(labelIn(PLACEHOLDERS, card.inputKind), payload["placeholder"], "补充一句给助理…")
    }
  }
}

export const QUESTION_KINDS = {
  ask_single: { title: "单选", read: readAsk },
  ask_multi: { title: "多选", read: readAsk },
  ask_fill: { title: "填空", read: readAsk }
} as const satisfies Readonly<Record<string, CardKind>>
