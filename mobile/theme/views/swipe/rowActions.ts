import { createContext, use } from "react"
import type { ViewProps } from "react-native"
import type { SwipePlan } from "./swipeRules"

type RowActions = Pick<ViewProps, "accessibilityActions" | "onAccessibilityAction">

/** What a swipe uncovers right now, as one text: another one whenever something else can be done. */
export const offeredBy = (plan: SwipePlan): string => plan.map(({ label }) => label).join("\n")

/** Screen readers list what a swipe uncovers: whoever listens to the screen swipes for other things. */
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

/** For the part of a row that opens it. */
export const useRowActions = (): RowActions => use(RowActionsContext)
