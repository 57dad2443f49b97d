import { fileBasename } from "../../markdown/links/filePaths"
import { changedPart } from "./changedPart"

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

export const collectComposerInlineTokens = (text: string): ReadonlyArray<ComposerInlineToken> =>
  KINDS.flatMap(([type, pattern, valueOf]) =>
    [...text.matchAll(pattern)].flatMap((match) => {
      const value = valueOf(match)
      if (value === "") return []
      const start = match.index + (match[1] ?? "").length
      const end = match.index + match[0].length
      return [{ type, value, source: text.slice(start, end), start, end }]
    })
  ).toSorted((a, b) => a.start - b.start)

/** A text, and its chips. A browser may still compose a word right beside one: then no white space parts them. */
export interface TextWithTokens {
  readonly value: string
  readonly tokens: ReadonlyArray<ComposerInlineToken>
}

/** A file's link and a quoted name show where they end. */
const WHOLE_MENTION = /[)"]$/

/**
 * What is a chip once the text `before` has become another one. A name is none while the caret is still in it: the menu searches for
 * it, though white space may follow, or a sum in front of which a skill is chosen. What is there all at once, such as a message that
 * comes back, needs no white space behind its last chip, nor does a name that was there before the app knew the skills.
 */
export const tokensAfterChange = (
  before: TextWithTokens,
  text: string,
  caret: number,
  skills: ReadonlyArray<{ readonly name: string }>
): ReadonlyArray<ComposerInlineToken> => {
  const { from } = changedPart(before.value, text)
  const made = collectComposerInlineTokens(`${text} `).filter(({ end, source, start, type, value }) => {
    const isWhole = type === "skill" ? skills.some(({ name }) => name === value) : WHOLE_MENTION.test(source)
    const isThere = from <= start || text === before.value
    return (isWhole && isThere) || (end < text.length && (caret <= start || end < caret))
  })
  // A chip stays one where it was, or moves along with the text behind it.
  const moved = text.length - before.value.length
  const kept = before.tokens
    .map((token) =>
      token.end <= from ? token : { ...token, start: token.start + moved, end: token.end + moved }
    )
    .filter(({ end, source, start }) => text.slice(start, end) === source)
    .filter(({ start }) => !made.some((token) => token.start === start))
  return [...made, ...kept].toSorted((a, b) => a.start - b.start)
}
