import { splitAbsolutePath } from "@quarnix/client-runtime/state/projects/projectPaths"

// Where several cases have one name, only the place of each says whose papers and dates one sees: its computer, and on one
// computer its folder.

interface InFolder {
  readonly environmentId: string
  readonly title: string
  /** On its computer. */
  readonly folder: string
}

interface Placed extends InFolder {
  readonly environmentLabel: string
}

/** Equal for titles that people take for the same. */
export const plainTitle = ({ title }: Pick<InFolder, "title">): string => title.trim().toLowerCase()

/** From the inside out, to the drive. */
const namesOnTheWay = ({ folder }: InFolder): ReadonlyArray<string> => {
  const path = splitAbsolutePath(folder)
  return path === null ? [folder] : [...path.segments.toReversed(), path.root]
}

/** The innermost name by which its folder differs from those of the others: mostly that of the client. */
const folderToName = (own: InFolder, others: ReadonlyArray<InFolder>): string | undefined => {
  let alike = others.map(namesOnTheWay)
  return namesOnTheWay(own).find((name, depth) => {
    alike = alike.filter((other) => other[depth] === name)
    return alike.length === 0
  })
}

/** For each case of which its computer has another of the same name, what tells its folder from that one's. */
export const foldersToName = <Case extends InFolder>(
  cases: ReadonlyArray<Case>
): ReadonlyMap<Case, string> => {
  const folders = new Map<Case, string>()
  const groups = Map.groupBy(cases, (each) => `${each.environmentId}:${plainTitle(each)}`)
  for (const alike of groups.values()) {
    if (alike.length === 1) continue
    for (const own of alike) {
      const folder = folderToName(
        own,
        alike.filter((other) => other !== own)
      )
      if (folder !== undefined) folders.set(own, folder)
    }
  }
  return folders
}

/** For each case of which there is another of the same name on any computer, what tells it from that one. */
export const placesToName = <Case extends Placed>(cases: ReadonlyArray<Case>): ReadonlyMap<Case, string> => {
  const folders = foldersToName(cases)
  const computers = new Map<string, Set<string>>()
  for (const each of cases) {
    const title = plainTitle(each)
    computers.set(title, (computers.get(title) ?? new Set()).add(each.environmentId))
  }
  return new Map(
    cases.flatMap((each) => {
      const computer = computers.get(plainTitle(each))!.size > 1 ? each.environmentLabel : null
      const place = [computer, folders.get(each)].filter(Boolean).join(" · ")
      return place === "" ? [] : [[each, place] as const]
    })
  )
}

/** The place comes first, because of a long line the end is cut. Without one, the case goes by its name. */
export const withComputer = (computer: string | null | undefined, text: string): string =>
  computer ? `${computer} · ${text}` : text
