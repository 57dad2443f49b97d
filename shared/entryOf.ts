/** Names that come from outside, from a link, a text or another computer, may be those that every object has: "constructor". */
export const entryOf = <Value>(
  entries: Readonly<Record<string, Value>>,
  name: string | null | undefined
): Value | undefined => (name != null && Object.hasOwn(entries, name) ? entries[name] : undefined)
