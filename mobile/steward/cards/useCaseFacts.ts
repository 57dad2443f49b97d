import { useAtomValue } from "@effect/atom-react/Hooks"
import { entryOf } from "@quarnix/shared/entryOf"
import { sharedCasesAtom } from "../../docket/computerToName"
import { causesAtom } from "../data/stewardCells"
import type { CaseFacts } from "../rules/assistantCardView"

/** What the phone knows of the cases that a steward's cards are about. */
export const useCaseFacts = (environmentId: string): CaseFacts => {
  const causes = useAtomValue(causesAtom(environmentId))
  const sharedCases = useAtomValue(sharedCasesAtom(environmentId))
  return {
    causeOfAction: (projectId) => entryOf(causes, projectId),
    computerToName: (projectId) => entryOf(sharedCases, projectId) ?? null
  }
}
