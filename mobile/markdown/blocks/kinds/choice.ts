import { type BlockRules, bold, escapeInline, fromJson, optional } from "../blockRules"
import { complete, items, text, words } from "../fields"

interface ChoiceOption {
  readonly label: string
  /** May be empty. */
  readonly description: string
  /** True for at most one option of a question. */
  readonly recommended: boolean
}

export interface ChoiceQuestion {
  readonly title: string
  readonly prompt: string
  /** At least two. */
  readonly options: ReadonlyArray<ChoiceOption>
  readonly multiSelect: boolean
}

export interface ChoiceBlock {
  readonly kind: "choice"
  /** Why the user is asked. */
  readonly reason: string
  readonly questions: ReadonlyArray<ChoiceQuestion>
}

/** Reads a text as one line, as the answer to each question goes back to the agent on a line of its own. */
const line = (value: unknown): string | null => words(value).replace(/\s+/g, " ") || null

const optionsOf = (value: unknown): ReadonlyArray<ChoiceOption> | null => {
  let isRecommendationMade = false
  const options = items(value, ["label"], ({ description, label, recommended }) => {
    const name = line(label)
    if (name === null) return null
    const isRecommended = recommended === true && !isRecommendationMade
    isRecommendationMade ||= isRecommended
    return { label: name, description: words(description), recommended: isRecommended }
  })
  return options !== null && options.length >= 2 ? options : null
}

export const choice: BlockRules<ChoiceBlock> = {
  parse: fromJson((body) =>
    complete(
      {
        reason: text(body.reason),
        questions: items(body.questions, ["title"], ({ multiSelect, options, prompt, title }) =>
          complete(
            { title: line(title), prompt: text(prompt), options: optionsOf(options) },
            { multiSelect: multiSelect === true }
          )
        )
      },
      { kind: "choice" }
    )
  ),
  flatText: ({ questions, reason }) =>
    [
      `**需要你来定**：${escapeInline(reason)}`,
      ...questions.map(({ multiSelect, options, prompt, title }) =>
        [
          `${bold(title)}：${escapeInline(prompt)}${multiSelect ? "（可多选）" : ""}`,
          ...options.map(
            ({ description, label, recommended }) =>
              `- ${escapeInline(label)}${recommended ? "（推荐）" : ""}${optional("：", description || null)}`
          )
        ].join("\n")
      ),
      "可以直接回复你的选择。"
    ].join("\n\n")
}
