import { fieldsOf, isFilled } from "@quarnix/shared/jsonFields"

/** The flags after which a shell is given what it should run. */
const POWERSHELL = /(?:^|\s)-command\s+/i
const WINDOWS_SHELL = /(?:^|\s)\/c\s+/i
const UNIX_SHELL = /(?:^|\s)-l?c\s+/i
const SCRIPT_FLAGS: ReadonlyMap<string, RegExp> = new Map([
  ["pwsh", POWERSHELL],
  ["pwsh.exe", POWERSHELL],
  ["powershell", POWERSHELL],
  ["powershell.exe", POWERSHELL],
  ["cmd", WINDOWS_SHELL],
  ["cmd.exe", WINDOWS_SHELL],
  ["bash", UNIX_SHELL],
  ["sh", UNIX_SHELL],
  ["zsh", UNIX_SHELL]
])

const quoted = (word: string) => (/[\s"'`]/.test(word) ? `"${word.replaceAll('"', '\\"')}"` : word)

/** A command as a text or as a list of words, on one line. */
export const formatCommandValue = (value: unknown): string | null => {
  if (isFilled(value)) return value.trim()
  if (!Array.isArray(value)) return null
  const words = value.filter(isFilled).map((word) => quoted(word.trim()))
  return words.length === 0 ? null : words.join(" ")
}

const withoutQuotes = (text: string): string => {
  const [, , inside = ""] = /^(["'])([^]*)\1$/.exec(text) ?? []
  return inside.trim() === "" ? text : inside
}

/** The first word and what follows it, unless there is only one or a quote in front is never closed. */
const splitProgram = (line: string): readonly [program: string, rest: string] | null => {
  const match = /^(["'])/.test(line) ? /^((["'])[^]*?\2)([^]*)$/.exec(line) : /^(\S+)()([^]*)$/.exec(line)
  const rest = match?.[3]?.trim()
  return match && rest ? [match[1]!, rest] : null
}

const nameOf = (program: string) =>
  withoutQuotes(program.trim()).replaceAll("\\", "/").split("/").at(-1)!.trim().toLowerCase()

/** Agents run commands through a shell. What is worth reading is what the shell was told. */
export const normalizeCommandValue = (value: unknown): string | null => {
  const line = formatCommandValue(value)
  const [program, rest] = (line !== null && splitProgram(line)) || []
  if (program === undefined || rest === undefined) return line
  const flag = SCRIPT_FLAGS.get(nameOf(program))?.exec(rest)
  if (!flag) return line
  const script = rest.slice(flag.index + flag[0].length).trim()
  const quote = /^["']/.exec(script)?.[0]
  if (script === "" || (quote !== undefined && !script.endsWith(quote))) return line
  return withoutQuotes(script).trim()
}

export interface ToolCommand {
  readonly command: string | null
  /** The command as it was reported. Null if that reads the same. */
  readonly rawCommand: string | null
}

export const extractToolCommand = (payload: unknown): ToolCommand => {
  const { data, detail, itemType } = fieldsOf(payload)
  const { command: own, item } = fieldsOf(data)
  const { command: ofItem, input, result } = fieldsOf(item)
  const candidates = [ofItem, fieldsOf(input)["command"], fieldsOf(result)["command"], own]
  if (typeof itemType === "string" && itemType.trim() === "command_execution" && isFilled(detail)) {
    candidates.push(stripTrailingExitCode(detail).output)
  }
  for (const candidate of candidates) {
    const command = normalizeCommandValue(candidate)
    if (command === null) continue
    const raw = formatCommandValue(candidate)
    return { command, rawCommand: raw === command ? null : raw }
  }
  return { command: null, rawCommand: null }
}

/** What an agent writes below the output of a command. */
const EXIT_MARKER = /^<exited with exit code (\d+)>$/i

export const stripTrailingExitCode = (
  text: string
): { readonly output: string | null; readonly exitCode?: number } => {
  const whole = text.trim()
  // Only the end is looked at: a phone takes its time with an output of many pages.
  const start = whole.lastIndexOf("<")
  const code = start < 0 ? undefined : EXIT_MARKER.exec(whole.slice(start))?.[1]
  if (code === undefined) return { output: whole || null }
  return { output: whole.slice(0, start).trim() || null, exitCode: Number(code) }
}

/** What a person would call the command: its program, without its place, settings and arguments. */
export const commandProgramName = (command: string): string | null => {
  const words = command.trim().split(/\s+/)
  const program = words.find((word) => !/^\w+=/.test(word) && word !== "sudo" && word !== "env")
  const name = program && nameOf(program).replace(/\.exe$/, "")
  return name && /^[\w.+-]+$/.test(name) ? name : null
}
