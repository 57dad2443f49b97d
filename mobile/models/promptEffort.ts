import type { ModelCapabilities } from "@quarnix/contracts/providers/providerOptions"
import { trimmed } from "@quarnix/shared/jsonFields"

// An effort that is no setting of the agent: it is asked for by a word in the message.

const ULTRATHINK = "ultrathink"
const PREFIX = "Ultrathink:"

export const isClaudeUltrathinkPrompt = (prompt: unknown): boolean =>
  typeof prompt === "string" && /\bultrathink\b/i.test(prompt)

/** The effort if the model takes it from the message, or null. */
export const resolvePromptInjectedEffort = (
  { optionDescriptors = [] }: ModelCapabilities,
  effort: unknown
): string | null => {
  const wanted = trimmed(effort) ?? ""
  const isTaken = optionDescriptors.some(
    (descriptor) => descriptor.type === "select" && descriptor.promptInjectedValues?.includes(wanted) === true
  )
  return isTaken ? wanted : null
}

/** A command has to stay at the beginning of its message, or the agent reads it as text. */
const COMMAND = /^\/[^\s/]+(?:\s|$)/

export const applyClaudePromptEffortPrefix = (prompt: string, effort: string): string => {
  const text = prompt.trim()
  const stays = text === "" || effort !== ULTRATHINK || COMMAND.test(text) || text.startsWith(PREFIX)
  return stays ? text : `${PREFIX}\n${text}`
}
