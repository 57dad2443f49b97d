// With each letter that is added, a browser lays out everything in the same parent again. So long texts, lists and tables are
// drawn in memoized groups, of which only the last one changes. Full groups can also be skipped while they are off the screen.

export const GROUP_SIZE = 12

export const inGroups = <Part>(
  parts: ReadonlyArray<Part>,
  size = GROUP_SIZE
): ReadonlyArray<ReadonlyArray<Part>> =>
  Array.from({ length: Math.ceil(parts.length / size) }, (_, index) =>
    parts.slice(index * size, (index + 1) * size)
  )

const areSame = (a: unknown, b: unknown): boolean =>
  a === b ||
  (Array.isArray(a) && Array.isArray(b) && a.length === b.length && a.every((part, i) => part === b[i]))

/** For `memo`: the same parts in another list are the same group. */
export const isSameGroup = <Props extends object>(before: Props, after: Props): boolean =>
  Object.entries(after).every(([name, value]) => areSame(value, before[name as keyof Props]))
