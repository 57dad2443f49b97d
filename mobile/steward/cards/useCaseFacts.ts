import { useAtomValue } from "@effect/atom-react/Hooks"
import { entryOf } from "@quarnix/shared/entryOf"
import { nameCaseAtom } from "../../connection/environmentProjects"
import { causesAtom } from "../data/stewardCells"
import type { CaseFacts } from "../rules/assistantCardView"

/** What the phone knows of the cases that a steward's cards are about. */
export const useCaseFacts = (environmentId: string): CaseFacts => {
  const causes = useAtomValue(causesAtom(environmentId))
  const nameCase = useAtomValue(nameCaseAtom(environmentId))
  return {
    causeOfAction: (projectId) => entryOf(causes, projectId),
    nameCase
  }
}
