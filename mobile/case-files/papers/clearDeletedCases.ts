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
import { loadUnlistedCases, saveUnlistedCases } from "../../persistence/database/unlistedCases"
import { type CaseFileRef, isAbsolute } from "../cache/caseFilePlace"
import { isFolderOf } from "./caseOfPaper"
import type { Paper } from "./paper"
import { forgetPapers, papersOnPhone } from "./papersOnPhone"

// What was merely looked at of a case goes with it. Whatever may still be of use to another case, or just has no place in a
// list, stays.

const asFolder = (path: string): string => {
  const folder = normalizeProjectPathForComparison(path).toLowerCase()
  const separator = separatorOf(folder)
  return folder.endsWith(separator) ? folder : folder + separator
}

/** Folders of cases may lie in one another, and conversations may have folders of their own. */
const foldersInUse = ({ projects, threads }: OrchestrationShellSnapshot): ReadonlyArray<string> =>
  [
    // All cases may lie in that of the conversations that belong to none.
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
  // Entries that could not be read may be just these.
  if (cases.length === 0 || list.leftOut !== undefined) return
  const database = yield* MobileDatabase
  const papers = yield* papersOnPhone(environmentId)
  const inUse = foldersInUse(list)
  for (const each of cases) {
    const isBack = placesOf(list.projects).has(each.id)
    // A deletion is an event. Without a later one, the computer has not found again yet all that it had.
    if (!isBack && list.snapshotSequence <= each.listedAt) continue

    const isOfOthers = ({ folder, path }: Paper) => {
      const place = asFolder(isAbsolute(path) ? path : `${each.workspaceRoot}/${path}`)
      return (
        list.projects.some((project) => isFolderOf(folder, project)) ||
        inUse.some((used) => place.startsWith(used))
      )
    }
    const own = isBack ? [] : papers.filter((paper) => isFolderOf(paper.folder, each) && !isOfOthers(paper))
    const isOpen = (paper: Paper) => open.some(({ relativePath }) => relativePath === paper.path)
    const lookedAt = own.filter((paper) => !paper.isChosen && !isOpen(paper))
    if (!isBack && !each.isDeleted) {
      yield* saveUnlistedCases(environmentId, [{ ...each, isDeleted: true }])
      const isShared = list.projects.some(({ workspaceRoot }) => workspaceRoot === each.workspaceRoot)
      yield* database.removeCachesNaming(environmentId, isShared ? [each.id] : [each.id, each.workspaceRoot])
    }
    if (lookedAt.length > 0 || (own.length > 0 && !each.isDeleted))
      yield* forgetPapers(environmentId, lookedAt)
    // What is on its way here will be one of its papers.
    const isNeeded = own.length > lookedAt.length || open.some(({ cwd }) => isFolderOf(cwd, each))
    if (isBack || !isNeeded) yield* database.removeCache(environmentId, "unlisted-case", each.id)
  }
})
