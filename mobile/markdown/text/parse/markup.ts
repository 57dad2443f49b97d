/** A line with nothing but tags that lay out what follows, such as "<center>" or "</div>". */
export const TAGS_ALONE =
  /^ {0,3}(?:<(?:\/[a-z][\w-]*\s*|(?:br|center|details|div|hr|img|p|section)(?:\s[^<>\n]*|\/)?)>[ \t]*)+(?:\n(?=.*\S|$)|(?=\n|$))/i

/** Where the tag begins that closes the markup's first one. Without such a tag, that is the end. */
export const lastTagOf = (html: string): number => {
  const name = /^\s*<([a-z][\w-]*)/i.exec(html)?.[1]
  if (name === undefined) return html.length
  let open = 0
  for (const { 0: tag, index } of html.matchAll(new RegExp(`</?${name}(?=[\\s/>])`, "gi"))) {
    open += tag.startsWith("</") ? -1 : 1
    if (open === 0) return index
  }
  return html.length
}
