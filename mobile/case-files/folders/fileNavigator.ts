import { splitAbsolutePath } from "@quarnix/client-runtime/state/projects/projectPaths"

/** The folder of a case that is open, and the way there. */
interface FileNavigatorState {
  readonly partialPath: string
  /** Paths of the folders above the open one, the case's own first. */
  readonly history: ReadonlyArray<string>
}

export const initialFileNavigatorState = (path: string): FileNavigatorState => ({
  partialPath: path,
  history: []
})

export const enterDirectory = (state: FileNavigatorState, path: string): FileNavigatorState =>
  path === state.partialPath ? state : { partialPath: path, history: [...state.history, state.partialPath] }

export const returnToParent = (state: FileNavigatorState): FileNavigatorState => {
  const partialPath = state.history.at(-1)
  return partialPath === undefined ? state : { partialPath, history: state.history.slice(0, -1) }
}

export const canReturnToParent = ({ history }: FileNavigatorState): boolean => history.length > 0

/** Opens a folder that a search has found. From there, back leads through the folders above it. */
export const navigateToDirectory = (
  ancestorPaths: ReadonlyArray<string>,
  path: string
): FileNavigatorState => ({
  partialPath: path,
  history: ancestorPaths.filter((ancestor) => ancestor !== path)
})

const lastPathSegment = (path: string): string => splitAbsolutePath(path)?.segments.at(-1) ?? path

export const navigatorSubtitle = (projectName: string, { history, partialPath }: FileNavigatorState) => {
  const below = history.length === 0 ? [] : [...history.slice(1), partialPath]
  return [projectName, ...below.map(lastPathSegment)].join(" › ")
}
