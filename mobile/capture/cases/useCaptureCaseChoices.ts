import { useAtomValue } from "@effect/atom-react/Hooks"
import type { CaseChoice } from "../../cases/picker/caseChoices"
import { useCaseChoicesOf } from "../../cases/picker/useCaseChoices"
import { captureTargetsAtom } from "../../frame/capture/captureTargetsAtom"

/** The cases of all computers that can take something now or later. */
export const useCaptureCaseChoices = (): ReadonlyArray<CaseChoice> =>
  useCaseChoicesOf(
    useAtomValue(captureTargetsAtom).flatMap(({ capture, connected, environmentId, offlineSync }) =>
      capture && (connected || offlineSync) ? [environmentId] : []
    )
  )
