// Where two computers have a case of one name, only the computer says whose papers and dates one sees.

interface Titled {
  readonly environmentId: string
  readonly title: string
}

/** Equal for titles that people take for the same. */
export const plainTitle = (title: string): string => title.trim().toLowerCase()

/** Says of a title whether cases of several computers have it. */
export const findSharedTitles = (cases: ReadonlyArray<Titled>): ((title: string) => boolean) => {
  const owners = new Map<string, string | null>()
  for (const { environmentId, title } of cases) {
    const name = plainTitle(title)
    const owner = owners.get(name)
    owners.set(name, owner === undefined || owner === environmentId ? environmentId : null)
  }
  return (title) => owners.get(plainTitle(title)) === null
}

/** The computer comes first, because of a long line the end is cut. Without one, the case goes by its name. */
export const withComputer = (computer: string | null | undefined, text: string): string =>
  computer ? `${computer} · ${text}` : text
