import * as HttpRouter from "effect/http/HttpRouter"
import * as Layer from "effect/Layer"
import type { ConsoleServer } from "../console/consoleServer.ts"
import type { RecentRequests } from "../console/recentRequests.ts"
import { appFacing } from "./appFacing.ts"

/** Something that the app finds under its own origin, beside its page. */
export interface Service extends ConsoleServer {
  /** As the console names it. */
  readonly name: string
  readonly routes: ReadonlyArray<HttpRouter.Route<never, never>>
}

/** The fixed beginning of a route's path: "/assets" for "/assets/:address". */
export const stemOf = ({ path }: { readonly path: string }): string => path.replace(/\/:.*/, "")

export const serviceLayer = ({ faults, name, routes }: Service, requests: RecentRequests) =>
  Layer.merge(
    HttpRouter.addAll(routes),
    appFacing({ name: () => name, paths: routes.map(stemOf), faults, requests })
  )
