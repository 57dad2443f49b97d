import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { useSyncExternalStore } from "react"
import { type CaseRef, getSelectedCase, subscribeSelectedCase } from "../../../frame/navigation/selectedCase"
import { PillButton } from "../../../frame/PillButton"
import { useCase } from "../../data/useCase"
import { CaseStatusMenu } from "./CaseStatusMenu"

function MenuOf({ environmentId, projectId }: CaseRef) {
  const caseRef = { environmentId: EnvironmentId.make(environmentId), projectId: ProjectId.make(projectId) }
  return (
    <CaseStatusMenu caseRef={caseRef} conversations={useCase(caseRef).conversations}>
      <PillButton accessibilityLabel="更多" icon="ellipsis" />
    </CaseStatusMenu>
  )
}

/** For a strip beside the tabs: what can be done with the case beside the list. */
export function CaseMoreMenu() {
  const selected = useSyncExternalStore(subscribeSelectedCase, getSelectedCase)
  return selected && <MenuOf {...selected} />
}
