import { readableStretches, type Stretch } from "../../../theme/text/readableText"

// Some agents write instructions to the program that shows their text: ":name[label]{key="value"}" within a line, and
// "::name{…}" on a line of its own. Two of them mean something here; all others are text.

export type DirectiveAttributes = ReadonlyMap<string, string>

interface Directive extends Stretch {
  readonly attributes: DirectiveAttributes
}

/** Where a label ends, which may hold brackets in pairs; null for one that never does. */
const endOfLabel = (text: string, at: number): number | null => {
  let depth = 0
  for (let place = at; place < text.length; place++) {
    const character = text[place]
    if (character === "\\") place++
    else if (character === "[") depth++
    else if (character === "]" && --depth === 0) return place + 1
  }
  return null
}

const ATTRIBUTE = /\s*(?:([\w:.-]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"'=<>`{}]+)))?|[.#][\w-]+)/y

const attributesAt = (
  text: string,
  at: number
): { readonly attributes: DirectiveAttributes; readonly end: number } | null => {
  const attributes = new Map<string, string>()
  ATTRIBUTE.lastIndex = at + 1
  for (let end = at + 1; ; end = ATTRIBUTE.lastIndex) {
    const closing = /^\s*\}/.exec(text.slice(end))
    if (closing !== null) return { attributes, end: end + closing[0].length }
    ATTRIBUTE.lastIndex = end
    const [, name, double, single, bare] = ATTRIBUTE.exec(text) ?? []
    if (ATTRIBUTE.lastIndex === 0) return null
    if (name !== undefined) attributes.set(name, double ?? single ?? bare ?? "")
  }
}

/** Reads the label and the attributes after a directive's name. Null if the name goes on, as ":names" does after ":name". */
const readDirective = (text: string, afterName: number) => {
  if (/^[\p{L}\p{N}_-]/u.test(text.slice(afterName, afterName + 2))) return null
  const afterLabel = text[afterName] === "[" ? endOfLabel(text, afterName) : afterName
  if (afterLabel === null) return null
  return text[afterLabel] === "{"
    ? attributesAt(text, afterLabel)
    : { attributes: new Map(), end: afterLabel }
}

/** Directives within a line. */
export const textDirectives = (markdown: string, name: string): ReadonlyArray<Directive> => {
  const sign = `:${name}`
  if (!markdown.includes(sign)) return []
  return readableStretches(markdown).flatMap(({ end, start }) => {
    const text = markdown.slice(start, end)
    const found: Array<Directive> = []
    let at = text.indexOf(sign)
    while (at >= 0) {
      const read = text[at - 1] === ":" ? null : readDirective(text, at + sign.length)
      if (read !== null) found.push({ start: start + at, end: start + read.end, attributes: read.attributes })
      at = text.indexOf(sign, read?.end ?? at + sign.length)
    }
    return found
  })
}

/** Directives on lines of their own. */
export const leafDirectives = (markdown: string, name: string): ReadonlyArray<Directive> => {
  const sign = `::${name}`
  if (!markdown.includes(sign)) return []
  return readableStretches(markdown).flatMap(({ start }) => {
    const lineStart = markdown.lastIndexOf("\n", start - 1) + 1
    const lineEnd = markdown.indexOf("\n", start)
    const line = markdown.slice(lineStart, lineEnd < 0 ? undefined : lineEnd)
    const indent = /^ {0,3}/.exec(line)![0].length
    if (start !== lineStart || !line.startsWith(sign, indent)) return []
    const read = readDirective(line, indent + sign.length)
    if (read === null || line.slice(read.end).trim() !== "") return []
    return [{ start: lineStart + indent, end: lineStart + read.end, attributes: read.attributes }]
  })
}

const SIGNS = [":codex-file-citation", "::artifact-template"]

const startOfHalf = (line: string): number => {
  for (const sign of SIGNS) {
    const at = line.lastIndexOf(sign)
    const read = at < 0 ? null : readDirective(line, at + sign.length)
    // The name may be complete, with the attributes still to come.
    if (at >= 0 && (read === null || (read.end === line.length && !line.endsWith("}")))) return at
    for (let length = sign.length - 1; length > 1; length--) {
      if (line.endsWith(sign.slice(0, length))) return line.length - length
    }
  }
  return line.length
}

/** Hides a half-written directive at the end of a text that is still being written. */
export const withoutHalfDirective = (markdown: string): string => {
  const lineStart = markdown.lastIndexOf("\n") + 1
  return markdown.slice(0, lineStart + startOfHalf(markdown.slice(lineStart)))
}
