import type { NavigationAction, NavigationState } from "@react-navigation/native"

/** The navigation object of a screen, or that of the container around all screens. */
export interface Navigation {
  readonly dispatch: (action: NavigationAction) => void
  readonly getParent: () => Navigation | undefined
  /** Undefined before the first screen. */
  readonly getState: () => NavigationState | undefined
}

/** Screens inside the settings or a new task have a stack of their own, which knows nothing of the main screens. */
export const rootOf = (navigation: Navigation): Navigation => {
  const parent = navigation.getParent()
  return parent === undefined ? navigation : rootOf(parent)
}

/** Names the root stack as the one that is meant: otherwise the innermost stack that is open would take it. */
export const dispatchToRoot = (navigation: Navigation, action: NavigationAction): void => {
  const root = rootOf(navigation)
  const target = root.getState()?.key
  root.dispatch(target === undefined ? action : { ...action, target })
}
