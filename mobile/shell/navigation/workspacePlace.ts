import type { NavigationState } from "@react-navigation/native"
import { linkParameters, ROOT_ROUTES } from "../routes"

/** They lie over the workspace, which goes on showing what it did. */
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

/** Where in the workspace one is, below whatever lies over it. */
export const workspacePlace = ({ index, routes }: OpenRoutes) => {
  const open = routes.slice(0, index + 1)
  const top = open.at(-1)!
  const place = open.findLast(({ name }) => !OVERLAYS.has(name)) ?? top
  return { ...place, pathname: pathOf(place), overlayActive: OVERLAYS.has(top.name) }
}
