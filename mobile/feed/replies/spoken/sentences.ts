/** A sentence is over with its mark, or with its line. */
const END = /[。！？；!?;](?=[^。！？；!?;])|\n/g

const SIGNS = /^[ \t]*[|:-][ \t|:-]*$|^[ \t]*(?:[#>|\-*+]+|\d+[.)])[ \t]*|[*_`~|]+|!?\[([^\]]*)\]\([^)]*\)/gm

/** Markdown as one would read it out. */
const readOut = (markdown: string): string =>
  markdown
    .replace(SIGNS, (_, name?: string) => name ?? "")
    .replace(/\s+/g, " ")
    .trim()

/** What has become whole in a growing text since the given place, and where the next sentence begins. */
export const newSentences = (
  markdown: string,
  from: number,
  isFinished: boolean
): { readonly text: string; readonly end: number } => {
  const rest = markdown.slice(from)
  const last = [...rest.matchAll(END)].at(-1)
  const length = isFinished ? rest.length : last === undefined ? 0 : last.index + 1
  return { text: readOut(rest.slice(0, length)), end: from + length }
}
