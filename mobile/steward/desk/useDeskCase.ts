import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import type { NamedProject } from "../../connection/caseNames"
import { useProject } from "../../connection/environmentProjects"
import { type StewardDesk, useDesk } from "./stewardDesk"

interface DeskCase extends Pick<NamedProject, "parts" | "title"> {
  readonly id: string
}

/** The only case of which is spoken, as it is called by now. The phone may not have heard of it yet. */
export const useDeskCase = (desk: StewardDesk): DeskCase | null => {
  const given = useDesk(desk, "project")
  const known = useProject(
    given && { environmentId: EnvironmentId.make(desk.environmentId), projectId: ProjectId.make(given.id) }
  )
  return known ?? given
}
