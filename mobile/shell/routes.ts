import type { Route } from "../theme/navigation/feature"
import { FEATURES } from "./features"

export type RouteTable = Readonly<Record<string, Route>>

const merged = (stack: "routes" | "settingsRoutes" | "newTaskRoutes"): RouteTable =>
  Object.assign({}, ...FEATURES.map((feature) => feature[stack]))

export const ROOT_ROUTES = merged("routes")
export const SETTINGS_ROUTES = merged("settingsRoutes")
export const NEW_TASK_ROUTES = merged("newTaskRoutes")

const ALL_ROUTES: RouteTable = { ...ROOT_ROUTES, ...SETTINGS_ROUTES, ...NEW_TASK_ROUTES }

const pathParameters = (path: string) => [...path.matchAll(/:([^/?]+)/g)].map(([, name]) => name)

/** Whether the path of a link names what the screen shows, such as a case. Its query then only adds to that, such as a tab. */
export const isNamedByPath = (name: string): boolean =>
  pathParameters(ALL_ROUTES[name]?.path ?? "").length > 0

/** The parameters of a route that its link carries. */
export const linkParameters = (
  name: string,
  params: object | undefined
): Record<string, unknown> | undefined => {
  const { path, query = [] }: Route<Record<string, unknown>> = ALL_ROUTES[name] ?? { path: "" }
  const carried = [...pathParameters(path), ...query]
  const kept = Object.entries(params ?? {}).filter(
    ([key, value]) => carried.includes(key) && value !== undefined
  )
  return kept.length > 0 ? Object.fromEntries(kept) : undefined
}
