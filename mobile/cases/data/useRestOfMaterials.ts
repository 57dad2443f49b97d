import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { caseAddress } from "../../case-files/caseOfAnswer"
import { useCaseTreeSearch } from "../../case-files/folders/useCaseTreeSearch"
import { caseOfPaper, nameOfPath } from "../../case-files/papers/caseOfPaper"
import { keptPapersAtom } from "../../case-files/papers/keptPapersAtom"
import { useProject } from "../../connection/environmentProjects"
import { useCell } from "../../connection/useCell"

/** The papers of a case beyond those that its computer has listed. Nothing is looked for where it has listed all. */
export const useRestOfMaterials = (ref: ScopedProjectRef, isCutShort: boolean, query: string) => {
  const { environmentId, projectId } = ref
  const project = useProject(ref)
  const cwd = project?.workspaceRoot || caseAddress(projectId)
  const { result } = useCaseTreeSearch({ environmentId, cwd, shown: null }, isCutShort ? query : "")
  const papers = useCell(isCutShort ? keptPapersAtom : null)
  const kept = papers === null ? [] : AsyncResult.getOrElse(papers, () => [])
  return {
    result,
    found:
      result === null || result === "pending"
        ? []
        : result.matches.flatMap(({ entry }) => (entry.kind === "directory" ? [] : [entry])),
    kept: kept
      .filter((paper) => project !== null && caseOfPaper(paper, [project]) !== null)
      .map(({ path }) => ({ fullPath: path, name: nameOfPath(path) }))
  }
}
