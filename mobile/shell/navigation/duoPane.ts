import { trimmed } from "@quarnix/shared/jsonFields"
import type { CaseRef } from "../../frame/navigation/selectedCase"
import type { ShellLayout } from "../../frame/shellLayout"
import type { MainTabKey } from "../../theme/navigation/feature"

// A foldable that opens or closes keeps its case: beside the list of cases while there are two panes, as a screen of its
// own while there is one.

type Panes = ShellLayout["panes"]

export type DuoPaneDirection = "to-single" | "to-two"

export const detectDuoPaneTransition = (previous: Panes, next: Panes): DuoPaneDirection | null => {
  if (previous === next) return null
  return next === "two" ? "to-two" : "to-single"
}

const firstText = (value: unknown): string | null => {
  const [first] = [value].flat()
  return trimmed(first) ?? null
}

/** The case that a route shows. A link may have left it out, or have named it twice. */
export const extractCaseParamsFromRoute = (params: unknown): CaseRef | null => {
  if (typeof params !== "object" || params === null) return null
  const given = params as Readonly<Record<string, unknown>>
  const environmentId = firstText(given["environmentId"])
  const projectId = firstText(given["projectId"])
  return environmentId === null || projectId === null ? null : { environmentId, projectId }
}

type DuoPanePlan =
  | { readonly type: "push-case" | "pop-case"; readonly caseRef: CaseRef }
  | { readonly type: "noop" }

/** A case that lies over another screen than the tabs belongs to that screen, and stays: the way back must lead there. */
export const planDuoPaneTransition = ({
  direction,
  routeBelow,
  rightPaneCase,
  selectedMainTab,
  topCaseParams,
  topRouteName
}: {
  readonly direction: DuoPaneDirection
  readonly topRouteName: string | undefined
  /** The name of the screen below the top one. */
  readonly routeBelow: string | undefined
  readonly topCaseParams: CaseRef | null
  readonly selectedMainTab: MainTabKey
  readonly rightPaneCase: CaseRef | null
}): DuoPanePlan => {
  if (direction === "to-two")
    return topRouteName === "CaseThreads" &&
      topCaseParams !== null &&
      (routeBelow === undefined || routeBelow === "MainTabs")
      ? { type: "pop-case", caseRef: topCaseParams }
      : { type: "noop" }
  return topRouteName === "MainTabs" && selectedMainTab === "cases" && rightPaneCase !== null
    ? { type: "push-case", caseRef: rightPaneCase }
    : { type: "noop" }
}
