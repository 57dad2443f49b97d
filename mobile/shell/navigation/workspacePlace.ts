import type { NavigationState } from "@react-navigation/native"
import { linkParameters, ROOT_ROUTES } from "../routes"

/** Screens that lie over the workspace, which keeps showing what it did. */
const OVERLAYS: ReadonlySet<string> = new Set([
  "Connections",
  "ConnectionsNew",
  "NewTaskSheet",
  "SettingsLegal",
  "SettingsSheet",
  "Steward"
])

interface OpenRoutes {
  readonly index: number
  readonly routes: ReadonlyArray<Pick<NavigationState["routes"][number], "name" | "params">>
}

const pathOf = ({ name, params }: OpenRoutes["routes"][number]): string => {
  if (name === "Home") return "/"
  const given = linkParameters(name, params) ?? {}
  const path = ROOT_ROUTES[name]?.path ?? ""
  return `/${path.replaceAll(/:(\w+)/g, (_, parameter: string) => encodeURIComponent(String(given[parameter])))}`
}

/** The screen that the workspace shows, also while an overlay lies over it. */
export const workspacePlace = ({ index, routes }: OpenRoutes) => {
  const open = routes.slice(0, index + 1)
  const top = open.at(-1)!
  const place = open.findLast(({ name }) => !OVERLAYS.has(name)) ?? top
  return { ...place, pathname: pathOf(place), overlayActive: OVERLAYS.has(top.name) }
}
