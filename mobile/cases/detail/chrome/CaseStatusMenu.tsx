import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ReactNode } from "react"
import { StatusFilterMenu } from "../../../thread-list/list/StatusFilterMenu"
import { casePlaceAtom, moveInCase } from "../../data/casePlace"
import type { Case } from "../../data/useCase"

/** Leads to those of the case's conversations that are in one state. */
export function CaseStatusMenu({
  caseRef,
  children,
  conversations
}: Pick<Case, "conversations"> & {
  readonly caseRef: Case["ref"]
  readonly children: ReactNode
}) {
  const { statusFilter } = useAtomValue(casePlaceAtom(caseRef))
  return (
    <StatusFilterMenu
      label="更多"
      threads={conversations}
      filter={statusFilter}
      onChange={(chosen) => moveInCase(caseRef, { tab: "threads", statusFilter: chosen })}
    >
      {children}
    </StatusFilterMenu>
  )
}
