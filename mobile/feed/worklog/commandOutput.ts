import { fieldsOf, isFilled, isJsonObject, type JsonObject } from "@quarnix/shared/jsonFields"

const joined = (texts: ReadonlyArray<unknown>): string | null => texts.filter(isFilled).join("\n") || null

const commandResultContent = (value: unknown): string | null => {
  if (isFilled(value)) return value
  const content = isJsonObject(value) ? value["content"] : value
  if (isFilled(content)) return content
  if (!Array.isArray(content)) return null
  return joined(content.map((part: unknown) => (typeof part === "string" ? part : fieldsOf(part)["text"])))
}

const contentTexts = (content: unknown) =>
  Array.isArray(content)
    ? content.map((part: unknown) => {
        const { content: inner, type } = fieldsOf(part)
        return type === "content" ? fieldsOf(inner)["text"] : null
      })
    : []

/** Each agent keeps the output of a command in a place of its own. */
export const extractCommandOutputText = (data: unknown): string | null => {
  const { content, item, rawOutput, result } = fieldsOf(data)
  const { aggregatedOutput, result: itemResult } = fieldsOf(item)
  const raw = fieldsOf(rawOutput)
  const candidates = [
    aggregatedOutput,
    fieldsOf(itemResult)["content"],
    rawOutput,
    raw["content"],
    joined([raw["stdout"], raw["stderr"]]),
    raw["output"],
    joined(contentTexts(content)),
    result
  ]
  for (const candidate of candidates) {
    const text = commandResultContent(candidate)
    if (text !== null) return text
  }
  return null
}

interface CommandDetail {
  readonly detail: string
  readonly command: string | null
  readonly rawCommand: string | null
  readonly toolName: unknown
  readonly data: JsonObject | null
}

const CUT = ["...", "…"]

/** Whether `detail` only repeats the command. Some agents write it there, perhaps cut, where others write the result. */
export const commandDetailRepeatsCommand = (told: CommandDetail): boolean => {
  const { command, data, rawCommand, toolName } = told
  const detail = told.detail.trim()
  const commands = [command, rawCommand].filter(isFilled).map((text) => text.trim())
  const repeats = (text: string) => {
    const start = text.slice(0, text.length - (CUT.find((sign) => text.endsWith(sign))?.length ?? 0))
    return commands.some(
      (whole) =>
        text === whole ||
        (start !== text && start !== "" && start.length < whole.length && whole.startsWith(start))
    )
  }
  if (isFilled(toolName)) {
    const prefix = `${toolName.trim()}:`
    const hasPrefix = detail.slice(0, prefix.length).toLowerCase() === prefix.toLowerCase()
    if (hasPrefix && repeats(detail.slice(prefix.length).trim())) return true
  }
  if (!repeats(detail)) return false
  if (data === null || isJsonObject(data["item"])) return true
  // Where the data has the command itself, the detail is output that happens to read the same.
  const { command: own, kind, toolCallId } = data
  const hasOwnCommand = isFilled(own) || (Array.isArray(own) && own.some(isFilled))
  const isExecution = typeof kind === "string" && kind.toLowerCase() === "execute"
  return !(hasOwnCommand && !toolCallId && !isExecution)
}
