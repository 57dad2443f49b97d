/** A piece of a text by its offsets; the end is just past it. */
export interface Stretch {
  readonly start: number
  readonly end: number
}

const FENCE = /^\s*(`{3,}|~{3,})/

const closes = (line: string, fence: string) => {
  const own = line.trim()
  return own.length >= fence.length && own === fence[0]!.repeat(own.length)
}

/** Where the code that begins here ends, or just past the backticks when nothing closes it. */
const endOfCode = (line: string, at: number): { readonly end: number; readonly isCode: boolean } => {
  const opening = /^`+/.exec(line.slice(at))![0]
  for (const { 0: run, index } of line.slice(at + opening.length).matchAll(/`+/g)) {
    if (run === opening) return { end: at + opening.length + index + run.length, isCode: true }
  }
  return { end: at + opening.length, isCode: false }
}

const LINK = /^!?\[(?:\\.|\[[^\]]{0,200}\]|[^[\]\\]){0,1000}\]\([^)]{0,2000}\)/

const stretchesOf = (line: string): ReadonlyArray<Stretch> => {
  const found: Array<Stretch> = []
  let start = 0
  const skip = (from: number, to: number) => {
    if (from > start) found.push({ start, end: from })
    start = to
  }
  let at = 0
  while (at < line.length) {
    const character = line[at]
    if (character === "\\") at += 2
    else if (character === "`") {
      const { end, isCode } = endOfCode(line, at)
      if (isCode) skip(at, end)
      at = end
    } else if (character === "[" || character === "!") {
      const link = LINK.exec(line.slice(at))?.[0]
      if (link !== undefined) skip(at, at + link.length)
      at += link?.length ?? 1
    } else at++
  }
  skip(line.length, line.length)
  return found
}

/** The parts of a markdown text that are neither code nor links. No stretch goes beyond its line. */
export const readableStretches = (markdown: string): ReadonlyArray<Stretch> => {
  const found: Array<Stretch> = []
  let fence: string | null = null
  let start = 0
  for (const line of markdown.split("\n")) {
    const opening = FENCE.exec(line)?.[1]
    if (fence !== null) {
      if (closes(line, fence)) fence = null
    } else if (opening !== undefined) fence = opening
    else
      for (const each of stretchesOf(line)) found.push({ start: start + each.start, end: start + each.end })
    start += line.length + 1
  }
  return found
}

export interface Replacement extends Stretch {
  readonly text: string
}

/** Replaces pieces of a text. They must not overlap, and have to come in the order of the text. */
export const withReplacements = (text: string, replacements: ReadonlyArray<Replacement>): string => {
  let written = ""
  let at = 0
  for (const { end, start, text: replacement } of replacements) {
    written += text.slice(at, start) + replacement
    at = end
  }
  return written + text.slice(at)
}
