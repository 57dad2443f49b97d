import { NEW_TASK_ROUTES, ROOT_ROUTES, type RouteTable, SETTINGS_ROUTES } from "../../mobile/shell/routes"

const routesOf = (table: RouteTable, below = "") =>
  Object.entries(table).flatMap(([name, { path }]) =>
    path === undefined || path === "*" ? [] : { name, address: below + path }
  )

/** Every screen that a link can open. */
export const LINKED_ROUTES = [
  ...routesOf(ROOT_ROUTES),
  ...routesOf(SETTINGS_ROUTES, "settings/"),
  ...routesOf(NEW_TASK_ROUTES, "new/")
]
