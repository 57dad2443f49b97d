import { useProject } from "../../connection/environmentProjects"
import { CaseIcon } from "../../docket/CaseIcon"
import { KindTile } from "../KindTile"
import type { CaseChoice } from "./caseChoices"

interface CaseTileProps {
  readonly of: Pick<CaseChoice, "environmentId" | "projectId">
  /** One character for the kind of the case. Shown if its folder has no icon. */
  readonly badge: string
}

/** The icon before a case's name, by which the lawyer finds it among many. */
export function CaseTile({ badge, of }: CaseTileProps) {
  const project = useProject(of)
  const kind = <KindTile label={badge} />
  return project === null ? (
    kind
  ) : (
    <CaseIcon project={project} size={40}>
      {kind}
    </CaseIcon>
  )
}
