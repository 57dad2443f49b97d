import { createContext, use } from "react"
import type { ViewProps } from "react-native"
import type { SwipeAction, SwipePlan } from "./swipeRules"

type RowActions = Pick<ViewProps, "accessibilityActions" | "onAccessibilityAction">

const NAMES = ["primary", "secondary"] as const

export const swipeActionsOf = (plan: SwipePlan): ReadonlyArray<SwipeAction & { readonly name: string }> =>
  NAMES.flatMap((name) => (plan[name] === null ? [] : [{ ...plan[name], name }]))

/** Screen readers list what a swipe uncovers: whoever listens to the screen swipes for other things. */
export const rowActions = (planNow: () => SwipePlan): RowActions => ({
  accessibilityActions: swipeActionsOf(planNow()).map(({ label, name }) => ({ label, name })),
  onAccessibilityAction: ({ nativeEvent: { actionName } }) =>
    swipeActionsOf(planNow())
      .find(({ name }) => name === actionName)
      ?.onPress({ x: 0, y: 0 })
})

export const RowActionsContext = createContext<RowActions>({})

/** For the part of a row that opens it. */
export const useRowActions = (): RowActions => use(RowActionsContext)
