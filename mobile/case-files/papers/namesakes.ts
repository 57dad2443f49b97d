import { nameOfPath } from "./caseOfPaper"

/**
 * Where papers lie that share their name with others, by their paths: "李静" for one, "王海涛" for the other. Folders in which all
 * of them lie are left out.
 */
export const foldersOfNamesakes = (paths: ReadonlyArray<string>): ReadonlyMap<string, string> => {
  const placed = [...new Set(paths)].map((path) => ({ path, folders: path.split(/[\\/]/).slice(0, -1) }))
  return new Map(
    [...Map.groupBy(placed, ({ path }) => nameOfPath(path)).values()].flatMap((namesakes) => {
      const [{ folders: first }] = namesakes as [(typeof placed)[number]]
      const parting = first.findIndex((name, index) =>
        namesakes.some(({ folders }) => folders[index] !== name)
      )
      const shared = parting === -1 ? first.length : parting
      return namesakes.map(({ folders, path }) => [path, folders.slice(shared).join(" › ")] as const)
    })
  )
}
