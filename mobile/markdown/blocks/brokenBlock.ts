import { omittedRichBlockNoteText, RICH_BLOCK_LABELS, type RichBlockKind } from "./blockKinds"

// Shows the words of a block that has no card, because its JSON breaks off, is longer than a card may be, or has a sign too
// many.

/**
 * Texts, numbers and the beginnings of records. A text ends at a quote that more JSON follows, as agents also write quotes
 * within texts: "约定"月息2分"". The last text may have no end.
 */
const PARTS =
  /"((?:\\[^]|[^\\])*?)(?:"(?=\s*(?:[,:}\]]|$))|$)(\s*:)?|(?<=[:,[]\s*)-?\d+(?:\.\d+)?(?=\s*[,}\]])|\{/g

/** A field's name that is cut off where the source ends, such as `"tit`. */
const HALF_NAME = /^"[a-z]*$/i

const FOR_PROGRAMS = /^(?:id|key|type|kind|tone|multiSelect)$/

const ESCAPES: Readonly<Record<string, string>> = { n: " ", r: "", t: " " }

const unescaped = (written: string): string =>
  written.replace(/\\(?:u([\da-f]{4})|([^]))/gi, (_, code?: string, sign = "") =>
    code === undefined ? (ESCAPES[sign] ?? sign) : String.fromCharCode(parseInt(code, 16))
  )

/** The words in a block's source, one line for each record. None for a drawing, whose words mean nothing without it. */
const linesOf = (kind: RichBlockKind, source: string): ReadonlyArray<string> => {
  if (kind === "svg") return []
  const lines: Array<Array<string>> = [[]]
  let name = ""
  for (const [part, written, isName] of source.matchAll(PARTS)) {
    if (part === "{") lines.push([])
    else if (isName !== undefined) name = written!
    else if (!FOR_PROGRAMS.test(name) && !HALF_NAME.test(part))
      lines.at(-1)!.push(unescaped(written ?? part).trim())
  }
  return lines
    .map((words) => words.filter((word) => word !== "").join("\u3000"))
    .filter((line) => line !== "")
}

export interface BrokenBlock {
  /** Tells the user that a card is missing here, and why. */
  readonly note: string
  readonly lines: ReadonlyArray<string>
}

export const readBrokenBlock = (kind: RichBlockKind, source: string): BrokenBlock => {
  const lines = linesOf(kind, source)
  if (lines.length === 0) return { note: omittedRichBlockNoteText(kind), lines }
  const isWhole = /[\]}]\s*$/.test(source)
  return { note: `${RICH_BLOCK_LABELS[kind]}${isWhole ? "无法排版" : "没有生成完整"}，只有文字：`, lines }
}
