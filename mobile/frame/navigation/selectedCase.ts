import { makeListeners } from "@quarnix/shared/listeners"

/** A case on a computer. */
export interface CaseRef {
  readonly environmentId: string
  readonly projectId: string
}

// The case that stands beside the list of cases where there is room for two panes. Where there is room for one, it is a
// screen of its own: both write it here, so that a foldable keeps its case. It outlives the screens, but not the app.

let selected: CaseRef | null = null
const { subscribe, tell } = makeListeners()

export const getSelectedCase = (): CaseRef | null => selected

export const sameCaseRef = (a: CaseRef | null, b: CaseRef | null): boolean =>
  a === b || (a !== null && b !== null && a.environmentId === b.environmentId && a.projectId === b.projectId)

/** A case whose ids may have come as numbers, because a link can hold an id that looks like one. */
interface GivenCase {
  readonly environmentId: string | number
  readonly projectId: string | number
}

const caseRef = ({ environmentId, projectId }: GivenCase): CaseRef => ({
  environmentId: String(environmentId),
  projectId: String(projectId)
})

export const setSelectedCase = (given: GivenCase | null): void => {
  const next = given && caseRef(given)
  if (sameCaseRef(selected, next)) return
  selected = next
  tell()
}

export const subscribeSelectedCase = subscribe

// The case whose page is on the screen. Elsewhere, "this case" would be another one, or none.

let inView: CaseRef | null = null

export const getCaseInView = (): CaseRef | null => inView

/** To be called while the page of a case is seen. The returned function ends that. */
export const bringIntoView = (given: GivenCase): (() => void) => {
  const own = caseRef(given)
  inView = own
  return () => {
    if (inView === own) inView = null
  }
}

// The case that the lawyer opened last. The selected case may only be the first one of the list, which stands beside it until
// she chooses: nothing new is to be filed in that case.

let chosen: CaseRef | null = null

export const getChosenCase = (): CaseRef | null => chosen

export const setChosenCase = (given: GivenCase): void => {
  const next = caseRef(given)
  if (sameCaseRef(chosen, next)) return
  chosen = next
  tell()
}

/** What stands beside this list: the selected case while the list has it, else the first one. */
export const resolveEffectiveSelectedCase = (
  selectedCase: CaseRef | null,
  cases: ReadonlyArray<GivenCase>
): CaseRef | null => {
  const listed = cases.map(caseRef)
  return listed.some((each) => sameCaseRef(each, selectedCase)) ? selectedCase : (listed[0] ?? null)
}
