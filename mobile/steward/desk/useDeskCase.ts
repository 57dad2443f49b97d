import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import type { NamedProject } from "../../connection/caseNames"
import { useProject } from "../../connection/environmentProjects"
import { type StewardDesk, useDesk } from "./stewardDesk"

interface DeskCase extends Pick<NamedProject, "parts" | "title"> {
  readonly id: string
}

/** The desk's case under its current name, or the one that it was opened with while the phone does not know the case. */
export const useDeskCase = (desk: StewardDesk): DeskCase | null => {
  const given = useDesk(desk, "project")
  const known = useProject(
    given && { environmentId: EnvironmentId.make(desk.environmentId), projectId: ProjectId.make(given.id) }
  )
  return known ?? given
}
