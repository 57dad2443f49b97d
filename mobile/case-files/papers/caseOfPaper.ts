import { splitAbsolutePath } from "@quarnix/client-runtime/state/projects/projectPaths"
import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { caseAddress } from "../caseOfAnswer"
import type { KeptPaper } from "./keptPapersAtom"

/** Null while its computer has not listed its cases since the phone forgot them. */
export const caseOfPaper = (
  { environmentId, folder }: Pick<KeptPaper, "environmentId" | "folder">,
  projects: ReadonlyArray<ScopedProject>
): ScopedProject | null =>
  projects.find(
    (project) =>
      project.environmentId === environmentId &&
      (project.workspaceRoot === folder || caseAddress(project.id) === folder)
  ) ?? null

export const nameOfPath = (path: string): string => path.split(/[\\/]/).at(-1) || path

/** What its folder is called, where nothing else is known of a case. */
export const caseTitleOf = (
  paper: Pick<KeptPaper, "environmentId" | "folder">,
  projects: ReadonlyArray<ScopedProject>
): string =>
  caseOfPaper(paper, projects)?.title || splitAbsolutePath(paper.folder ?? "")?.segments.at(-1) || "其他案件"
