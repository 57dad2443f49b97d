import type { Computer } from "../computer.ts"

export interface SpokenText {
  readonly text: string
  readonly recordedAt: string
}

/** Leaves a spoken note among the papers of a case, and answers where. */
export const layIntoCase = (
  { caseFolders, orchestration }: Pick<Computer, "caseFolders" | "orchestration">,
  projectId: string,
  { commandId, recordedAt, text }: SpokenText & { readonly commandId: string }
): string => {
  const place = `随记/${recordedAt.slice(0, 16).replace("T", " ").replace(":", "点")}分 ${commandId.slice(0, 4)}.md`
  caseFolders.write(orchestration.projects.get(projectId)!.workspaceRoot, place, text)
  return place
}
