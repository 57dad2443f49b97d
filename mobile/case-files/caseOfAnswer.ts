import { normalizeProjectPathForComparison } from "@quarnix/client-runtime/state/projects/projectPaths"

/** The id of a case in place of its folder. */
const CASE_ADDRESS = "veskora://case/"

export const caseAddress = (projectId: string): string => CASE_ADDRESS + encodeURIComponent(projectId)

interface CaseFolder {
  readonly id: string
  readonly workspaceRoot: string
}

const isWithin = (path: string, folder: string) =>
  path === folder || path.startsWith(`${folder}/`) || path.startsWith(`${folder}\\`)

/** The id of the case to which a folder belongs. If cases lie in one another, the innermost counts. */
const caseAt = (place: string, cases: ReadonlyArray<CaseFolder>): string | undefined => {
  if (place.startsWith(CASE_ADDRESS)) return decodeURIComponent(place.slice(CASE_ADDRESS.length))
  const path = normalizeProjectPathForComparison(place)
  return cases
    .map(({ id, workspaceRoot }) => ({ id, folder: normalizeProjectPathForComparison(workspaceRoot) }))
    .filter(({ folder }) => folder !== "" && isWithin(path, folder))
    .toSorted((a, b) => b.folder.length - a.folder.length)[0]?.id
}

/**
 * Whether a computer that was asked about one case has answered about another. One client's papers must not be shown as
 * those of the next. A path that lies in no case says nothing: folders may be reached in several ways.
 */
export const isOfAnotherCase = (
  asked: string,
  answered: string,
  cases: ReadonlyArray<CaseFolder>
): boolean => {
  const [wanted, given] = [caseAt(asked, cases), caseAt(answered, cases)]
  return wanted !== undefined && given !== undefined && wanted !== given
}
