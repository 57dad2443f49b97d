import { useAtomValue } from "@effect/atom-react/Hooks"
import { useState } from "react"
import type { CaseChoice } from "../../cases/picker/caseChoices"
import { useCaseChoices } from "../../cases/picker/useCaseChoices"
import { captureTargetsAtom } from "../targets/captureTargetsAtom"

/**
 * The cases of all computers that can take something now or later. If a computer falls asleep while the user is choosing, its
 * cases stay in the list, or those of another client would move up under her finger.
 */
export const useCaptureCaseChoices = (): ReadonlyArray<CaseChoice> => {
  const ready = useAtomValue(captureTargetsAtom).flatMap(
    ({ capture, connected, environmentId, offlineSync }) =>
      capture && (connected || offlineSync) ? [environmentId] : []
  )
  const [offered, setOffered] = useState<ReadonlySet<string>>(new Set(ready))
  if (ready.some((id) => !offered.has(id))) setOffered(new Set([...offered, ...ready]))
  return useCaseChoices().filter(({ environmentId }) => offered.has(environmentId))
}
