/** Looks up a name that comes from outside, such as from a link. `entries[name]` finds "constructor" in any object. */
export const entryOf = <Value>(
  entries: Readonly<Record<string, Value>>,
  name: string | null | undefined
): Value | undefined => (name != null && Object.hasOwn(entries, name) ? entries[name] : undefined)
