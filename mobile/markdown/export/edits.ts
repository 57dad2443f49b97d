/** What is written in place of the source between two of its places. */
export interface Edit {
  readonly beg: number
  readonly end: number
  readonly text: string
}

/** The source with edits that follow one another. */
export const edited = (source: string, edits: ReadonlyArray<Edit>): string => {
  let text = ""
  let end = 0
  for (const edit of edits) {
    text += source.slice(end, edit.beg) + edit.text
    end = edit.end
  }
  return text + source.slice(end)
}
