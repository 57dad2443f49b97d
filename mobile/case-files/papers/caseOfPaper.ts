import { splitAbsolutePath } from "@quarnix/client-runtime/state/projects/projectPaths"
import { type NamedProject, ownTitle } from "../../connection/caseNames"
import { caseAddress } from "../caseOfAnswer"
import type { KeptPaper } from "./keptPapersAtom"

/** Null while its computer has not listed its cases since the phone forgot them. */
export const caseOfPaper = (
  { environmentId, folder }: Pick<KeptPaper, "environmentId" | "folder">,
  projects: ReadonlyArray<NamedProject>
): NamedProject | null =>
  projects.find(
    (project) =>
      project.environmentId === environmentId &&
      (project.workspaceRoot === folder || caseAddress(project.id) === folder)
  ) ?? null

export const nameOfPath = (path: string): string => path.split(/[\\/]/).at(-1) || path

/** What its folder is called, where nothing else is known of a case. */
export const caseTitleOf = (
  paper: Pick<KeptPaper, "environmentId" | "folder">,
  projects: ReadonlyArray<NamedProject>
): string => {
  const project = caseOfPaper(paper, projects)
  return (
    (project && ownTitle(project)) || splitAbsolutePath(paper.folder ?? "")?.segments.at(-1) || "其他案件"
  )
}
