import type { NavigationAction, ParamListBase, StackNavigationState } from "@react-navigation/native"

type State = StackNavigationState<ParamListBase>

interface Opened {
  readonly key?: string | undefined
  readonly state?: { readonly routes: ReadonlyArray<Opened> } | undefined
}

/** Actions that change only the screen from which they come, or that say of each screen what becomes of it. */
const STAYS_BELOW: ReadonlySet<string> = new Set(["PRELOAD", "REPLACE_PARAMS", "RESET", "SET_PARAMS"])

const holds = ({ key, state }: Opened, source: string): boolean =>
  key === source || state?.routes.some((route) => holds(route, source)) === true

/**
 * Whether a screen wants to open or close something that the lawyer does not see any more: she has turned to something else
 * while it was at work, perhaps to another client's case, and what she reads there stays. An action that names the stack itself
 * is carried out all the same.
 */
export const comesTooLate = (
  { index, routeNames, routes }: State,
  { source, target, type }: NavigationAction
): boolean => {
  if (source === undefined || target !== undefined || STAYS_BELOW.has(type)) return false
  const place = routes.findIndex((route) => holds(route, source))
  // The key of a screen begins with its name. Screens inside another one may not be known here yet.
  return place === -1 ? routeNames.includes(source.split("-", 1)[0]!) : place !== index
}
