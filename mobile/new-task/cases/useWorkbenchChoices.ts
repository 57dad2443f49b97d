import type { CaseChoice } from "../../cases/picker/caseChoices"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { useProjects } from "../../connection/environmentProjects"
import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"
import { decorateCaseEntries } from "../../docket/decorateCaseEntries"

/** For each computer, the place of its conversations that belong to no case. */
export const useWorkbenchChoices = (): ReadonlyArray<CaseChoice> => {
  const computers = useTabEnvironments()
  const entries = useProjects().flatMap(({ environmentId, id: projectId }) =>
    projectId === WORKBENCH_PROJECT_ID
      ? [{ environmentId, projectId, title: "对话", threadCount: 0, latestActivityAt: null }]
      : []
  )
  return decorateCaseEntries({ ...computers, entries }).map((entry) => ({
    ...entry,
    badge: null,
    detail: `在${entry.environmentLabel}上`
  }))
}
