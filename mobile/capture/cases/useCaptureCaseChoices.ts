import { useAtomValue } from "@effect/atom-react/Hooks"
import { useIsFocused } from "@react-navigation/native"
import { caseEntriesAtom } from "../../cases/data/caseEntriesAtom"
import { useCaseListMeta } from "../../cases/data/useCaseListMeta"
import { captureTargetsAtom } from "../targets/captureTargetsAtom"
import { type CaptureCaseChoice, captureCaseChoices } from "./captureCaseChoices"

export const useCaptureCaseChoices = (): ReadonlyArray<CaptureCaseChoice> =>
  captureCaseChoices(
    useAtomValue(caseEntriesAtom),
    useAtomValue(captureTargetsAtom),
    useCaseListMeta(useIsFocused())
  )
