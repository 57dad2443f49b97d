import { fieldsOf, isJsonObject, trimmed } from "@quarnix/shared/jsonFields"

const QUESTION_TOOLS: ReadonlySet<string> = new Set([
  "askuserquestion",
  "requestuserinput",
  "requestuserinputasync",
  "askquestion",
  "question"
])

const isQuestionTool = (name: string) =>
  QUESTION_TOOLS.has(
    name
      .split(/__|[./]/)
      .at(-1)!
      .replace(/[_\s]/g, "")
      .toLowerCase()
  )

/** The questions that a tool call asks, or nothing where it asks none. A question without words is undefined. */
export const projectQuestionToolInput = (
  data: unknown,
  title: unknown
): ReadonlyArray<string | undefined> | null => {
  const { input, item, rawInput, state, tool, toolName } = fieldsOf(data)
  const name = toolName ?? tool ?? fieldsOf(item)["tool"] ?? title
  if (typeof name !== "string" || !isQuestionTool(name)) return null
  const given = fieldsOf(input ?? rawInput ?? fieldsOf(state)["input"] ?? fieldsOf(item)["arguments"])
  const questions = given["questions"] ?? fieldsOf(given["params"])["questions"]
  if (!Array.isArray(questions)) return null
  return questions.map((asked: unknown) => {
    if (!isJsonObject(asked)) return undefined
    return trimmed(asked["question"] ?? asked["question_text"] ?? asked["prompt"] ?? asked["title"])
  })
}
