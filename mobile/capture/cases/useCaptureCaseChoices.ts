import { useAtomValue } from "@effect/atom-react/Hooks"
import { useIsFocused } from "@react-navigation/native"
import { caseListAtom } from "../../cases/caseListAtom"
import { decorateCaseEntries } from "../../cases/decorateCaseEntries"
import { useKnown } from "../../connection/cachedQuery"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { useProjects } from "../../connection/environmentProjects"
import { useThreadShells } from "../../connection/environmentThreadShells"
import { buildCaseListEntries, caseEntryKey } from "../../thread-list/caseListEntries"
import { captureTargetsAtom } from "../targets/captureTargetsAtom"
import { type CaptureCaseChoice, captureCaseChoices } from "./captureCaseChoices"

export const useCaptureCaseChoices = (): ReadonlyArray<CaptureCaseChoice> => {
  const computers = useTabEnvironments()
  const known = useKnown(
    computers.environments.map(({ environmentId }) => caseListAtom({ environmentId, input: {} })),
    useIsFocused()
  )
  const register = new Map(
    computers.environments.flatMap(({ environmentId }, position) =>
      (known[position]?.answer?.cases ?? []).map(
        (entry) => [caseEntryKey({ environmentId, projectId: entry.projectId }), entry] as const
      )
    )
  )
  const entries = buildCaseListEntries({ projects: useProjects(), threads: useThreadShells() })
  return captureCaseChoices(
    decorateCaseEntries({ ...computers, entries }),
    useAtomValue(captureTargetsAtom),
    register
  )
}
