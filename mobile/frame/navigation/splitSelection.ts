// How the split workspace opens what is chosen in a list beside it. The list stays where it is, so nothing is stacked.

/** A conversation's own page, and none of its files. */
const isBaseThreadRoute = (path: string): boolean => /^\/threads\/[^/]+\/[^/]+\/?$/.test(path)

type ThreadSelectionNavigationAction = "push" | "set-params" | "replace"

export const resolveThreadSelectionNavigationAction = ({
  pathname,
  usesSplitView
}: {
  readonly usesSplitView: boolean
  readonly pathname: string
}): ThreadSelectionNavigationAction => {
  if (!usesSplitView || pathname === "/") return "push"
  return isBaseThreadRoute(pathname) ? "set-params" : "replace"
}

/** While the folder stays beside the file, the next file replaces the last one: going back does not lead through all of them. */
export const resolveFileSelectionNavigationAction = ({
  hasPersistentFileInspector
}: {
  readonly hasPersistentFileInspector: boolean
}): "replace" | "push" => (hasPersistentFileInspector ? "replace" : "push")
