import { createContext, use } from "react"
import type { ViewProps } from "react-native"
import type { SwipePlan } from "./swipeRules"

type RowActions = Pick<ViewProps, "accessibilityActions" | "onAccessibilityAction">

/** The labels of the buttons behind a row, as one text that changes only when the buttons do. */
export const offeredBy = (plan: SwipePlan): string => plan.map(({ label }) => label).join("\n")

/** Offers the buttons behind a row as actions to screen readers, whose users swipe for other things. */
export const rowActions = (offered: string, planNow: () => SwipePlan): RowActions => ({
  accessibilityActions: offered
    .split("\n")
    .filter(Boolean)
    .map((label) => ({ label, name: label })),
  onAccessibilityAction: ({ nativeEvent: { actionName } }) =>
    planNow()
      .find(({ label }) => label === actionName)
      ?.onPress({ x: 0, y: 0 })
})

export const RowActionsContext = createContext<RowActions>({})

/** The row's buttons as actions for screen readers. They belong to the part of a row that opens it. */
export const useRowActions = (): RowActions => use(RowActionsContext)
