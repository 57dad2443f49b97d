import { fileBasename } from "../../markdown/links/filePaths"

/** What in a plain text reads as one chip: a skill, or a file of the case. Offsets count UTF-16 units. */
export interface ComposerInlineToken {
  readonly type: "skill" | "mention"
  /** The skill's name, or the file's path. */
  readonly value: string
  /** The characters that the chip stands for. */
  readonly source: string
  readonly start: number
  readonly end: number
}

/** All three patterns: a chip follows white space or the start of the text, and white space follows the chip. */
const FILE_LINK = /(^|\s)\[((?:\\.|[^\]\\]){0,512})\]\(([^)\s]+)\)(?=\s)/g
const AT_MENTION = /(^|\s)@(?:"((?:\\[\s\S]|[^"\\])*)"|([^\s@"]+))(?=\s)/g
const SKILL = /(^|\s)\$([A-Za-z0-9][A-Za-z0-9:_-]*)(?=\s)/g

const WEB_ADDRESS = /^[A-Za-z][A-Za-z0-9+.-]*:/
const DRIVE_PATH = /^[A-Za-z]:[/\\]/
/** "$500" and "$5k" are money. */
const AMOUNT = /^\d[\d_]*(?:[kKmMbBtT]|[eE]\d+)?$/
/**
 * An "@" names a file only with a file's ending: "@张三" is a person, and "@35元/箱" a price, of which a chip would show only "箱".
 */
const FILE_ENDING = /\.[a-z][a-z\d]{0,7}$/i
/** "@scope/package" is no file. */
const PACKAGE_NAME = /^[a-z0-9][a-z0-9._-]*\/[a-z0-9][a-z0-9._-]*(?:\/[^\s@"]*)*$/

const percentDecoded = (target: string): string => {
  try {
    return decodeURIComponent(target)
  } catch {
    return target
  }
}

/** A link is a file's chip only if it is called like the file: any other label says more than its chip would. */
const linkedFile = ([, , label = "", target = ""]: RegExpExecArray): string => {
  const path = percentDecoded(target)
  if (WEB_ADDRESS.test(path) && !DRIVE_PATH.test(path)) return ""
  return label.replaceAll(/\\(.)/g, "$1") === fileBasename(path) ? path : ""
}

const mentionedFile = ([, , quoted, bare = ""]: RegExpExecArray): string => {
  if (quoted !== undefined) return quoted.replaceAll(/\\([\s\S])/g, "$1")
  return FILE_ENDING.test(bare) && !PACKAGE_NAME.test(bare) ? bare : ""
}

const skillName = ([, , name = ""]: RegExpExecArray): string =>
  /[A-Za-z]/.test(name) && !AMOUNT.test(name) ? name : ""

const KINDS = [
  ["mention", FILE_LINK, linkedFile],
  ["mention", AT_MENTION, mentionedFile],
  ["skill", SKILL, skillName]
] as const

interface CollectTokensOptions {
  /**
   * The tokens before the last change. One that was closed by a blank stays a chip at the end of the text when that blank
   * is deleted.
   */
  readonly preserveTrailingFrom?: ReadonlyArray<ComposerInlineToken>
}

export const collectComposerInlineTokens = (
  text: string,
  { preserveTrailingFrom = [] }: CollectTokensOptions = {}
): ReadonlyArray<ComposerInlineToken> => {
  const tokens: Array<ComposerInlineToken> = []
  for (const [type, pattern, valueOf] of KINDS) {
    for (const match of text.matchAll(pattern)) {
      const value = valueOf(match)
      if (value === "") continue
      const start = match.index + (match[1] ?? "").length
      const end = match.index + match[0].length
      tokens.push({ type, value, source: text.slice(start, end), start, end })
    }
  }
  for (const token of preserveTrailingFrom) {
    const isThere = tokens.some(
      ({ end, start, type }) => type === token.type && start === token.start && end === token.end
    )
    if (!isThere && token.end === text.length && text.slice(token.start) === token.source) tokens.push(token)
  }
  return tokens.toSorted((a, b) => a.start - b.start)
}
