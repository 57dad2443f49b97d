/**
 * How a computer's words differ from the sandbox's, such as its paths on Windows. `said` changes all that it sends to
 * phones, `heard` all that they send to it.
 */
export interface Speech {
  readonly said: <Said>(what: Said) => Said
  readonly heard: <Heard>(what: Heard) => Heard
}

/** Several of them, applied one after the other. */
export const speaking = (...speeches: ReadonlyArray<Speech>): Speech => ({
  said: (what) => speeches.reduce((words, { said }) => said(words), what),
  heard: (what) => speeches.reduceRight((words, { heard }) => heard(words), what)
})

/**
 * Applies `change` to every text within a value. It also gets the name of the member that has the text, and the object
 * around it. Where nothing changes, the same object is returned.
 */
export const withTexts = <What>(
  what: What,
  change: (text: string, name: string, holder: object) => string
): What => {
  const walk = (value: unknown, name: string, holder: object): unknown => {
    if (typeof value === "string") return change(value, name, holder)
    if (typeof value !== "object" || value === null) return value
    if (Array.isArray(value)) {
      const items = value.map((item) => walk(item, "", value))
      return items.some((item, index) => item !== value[index]) ? items : value
    }
    let changed: Record<string, unknown> | undefined
    for (const [key, member] of Object.entries(value)) {
      const next = walk(member, key, value)
      if (next !== member) (changed ??= { ...value })[key] = next
    }
    return changed ?? value
  }
  return walk(what, "", {}) as What
}
