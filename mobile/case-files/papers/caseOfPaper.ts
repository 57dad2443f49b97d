import { splitAbsolutePath } from "@quarnix/client-runtime/state/projects/projectPaths"
import { type NamedProject, ownTitle } from "../../connection/caseNames"
import { caseAddress } from "../caseOfAnswer"
import type { KeptPaper } from "./paper"

/** Whether a paper whose case goes by `folder` is one of this case. */
export const isFolderOf = (
  folder: string | undefined,
  { id, workspaceRoot }: Pick<NamedProject, "workspaceRoot"> & { readonly id: string }
): boolean => folder !== undefined && (folder === workspaceRoot || folder === caseAddress(id))

/** The case of a paper. Null if the phone does not know it, as before the computer has listed its cases. */
export const caseOfPaper = (
  { environmentId, folder }: Pick<KeptPaper, "environmentId" | "folder">,
  projects: ReadonlyArray<NamedProject>
): NamedProject | null =>
  projects.find((project) => project.environmentId === environmentId && isFolderOf(folder, project)) ?? null

export const nameOfPath = (path: string): string => path.split(/[\\/]/).at(-1) || path

/** The title of a paper's case. If the phone does not know that, the name of its folder. */
export const caseTitleOf = (
  paper: Pick<KeptPaper, "deletedCase" | "environmentId" | "folder">,
  projects: ReadonlyArray<NamedProject>
): string => {
  const project = caseOfPaper(paper, projects)
  return (
    (project && ownTitle(project)) ||
    paper.deletedCase?.title ||
    splitAbsolutePath(paper.folder ?? "")?.segments.at(-1) ||
    "其他案件"
  )
}
