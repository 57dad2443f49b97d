import { placesOf } from "@quarnix/client-runtime/state/places"
import {
  normalizeProjectPathForComparison,
  separatorOf
} from "@quarnix/client-runtime/state/projects/projectPaths"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { OrchestrationShellSnapshot } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as Effect from "effect/Effect"
import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"
import { MobileDatabase } from "../../persistence/database/MobileDatabase"
import {
  loadUnlistedCases,
  saveUnlistedCases,
  type UnlistedCase
} from "../../persistence/database/unlistedCases"
import { chosenCaseFiles } from "../cache/caseFileCache"
import { type CaseFileRef, isAbsolute, paperPlace } from "../cache/caseFilePlace"
import { isFolderOf } from "./caseOfPaper"
import type { Paper } from "./paper"
import { forgetPapers, papersOnPhone } from "./papersOnPhone"

// When a computer deletes a case, the phone deletes the papers that were only looked at. A paper that another case may use
// stays, and so does everything of a case that is merely missing from the list.

const asFolder = (path: string): string => {
  const folder = normalizeProjectPathForComparison(path).toLowerCase()
  const separator = separatorOf(folder)
  return folder.endsWith(separator) ? folder : folder + separator
}

/** Folders of all listed cases and conversations. The folders of cases may lie in one another. */
const foldersInUse = ({ projects, threads }: OrchestrationShellSnapshot): ReadonlyArray<string> =>
  [
    // Conversations without a case have a project of their own, whose folder may contain all cases.
    ...projects.flatMap(({ id, workspaceRoot }) => (id === WORKBENCH_PROJECT_ID ? [] : [workspaceRoot])),
    ...threads.flatMap(({ worktreePath }) => worktreePath ?? [])
  ].map(asFolder)

/** `list` is what the computer says now, `open` what is being read or brought from it. */
export const clearDeletedCases = Effect.fnUntraced(function* (
  environmentId: EnvironmentId,
  list: OrchestrationShellSnapshot,
  open: ReadonlyArray<CaseFileRef>
) {
  const cases = yield* loadUnlistedCases(environmentId)
  // These cases may be listed after all, among the entries that the phone could not read.
  if (cases.length === 0 || list.leftOut !== undefined) return
  const database = yield* MobileDatabase
  const forget = ({ id }: UnlistedCase) => database.removeCache(environmentId, "unlisted-case", id)
  const isListed = ({ id }: UnlistedCase) => placesOf(list.projects).has(id)
  for (const each of cases.filter(isListed)) yield* forget(each)
  // A deletion is an event, and raises the sequence. If that is as before, the computer just has not found all cases again.
  const deleted = cases.filter((each) => !isListed(each) && list.snapshotSequence > each.listedAt)
  // This runs with each paper that is opened, and after a year there are thousands to look through.
  if (deleted.every(({ isCleared = false }) => isCleared)) return
  const chosen = yield* Effect.tryPromise(() => chosenCaseFiles(environmentId))
  const papers = yield* papersOnPhone(environmentId)
  const inUse = foldersInUse(list)
  for (const each of deleted) {
    const isOfOthers = ({ folder, path }: Paper) => {
      const place = asFolder(isAbsolute(path) ? path : `${each.workspaceRoot}/${path}`)
      return (
        list.projects.some((project) => isFolderOf(folder, project)) ||
        inUse.some((used) => place.startsWith(used))
      )
    }
    const own = papers.filter((paper) => isFolderOf(paper.folder, each) && !isOfOthers(paper))
    const lookedAt = own.filter(
      ({ folder: cwd, path }) =>
        !chosen.has(paperPlace({ cwd, relativePath: path })) &&
        !open.some(({ relativePath }) => relativePath === path)
    )
    if (!each.isDeleted) {
      yield* saveUnlistedCases(environmentId, [{ ...each, isDeleted: true }])
      const isShared = list.projects.some(({ workspaceRoot }) => workspaceRoot === each.workspaceRoot)
      yield* database.removeCachesNaming(environmentId, isShared ? [each.id] : [each.id, each.workspaceRoot])
    }
    // Also called without papers: lists of papers then learn that the case of the remaining papers was deleted.
    if (lookedAt.length > 0 || !each.isDeleted) yield* forgetPapers(environmentId, lookedAt)
    // A paper that is still being downloaded will belong to the case, too.
    const isAnyOpen = open.some(
      ({ cwd, relativePath }) => isFolderOf(cwd, each) || own.some(({ path }) => path === relativePath)
    )
    if (isAnyOpen) continue
    if (own.length === lookedAt.length) yield* forget(each)
    else yield* saveUnlistedCases(environmentId, [{ ...each, isDeleted: true, isCleared: true }])
  }
})
