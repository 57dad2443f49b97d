import type { Feature } from "../theme/navigation/feature"
import type { ShownFirst } from "../theme/navigation/shownFirst"

export const thread: Feature<{
  Thread: {
    readonly environmentId: string
    readonly threadId: string
    readonly from?: "list"
    readonly shownFirst?: ShownFirst
  }
}> = {
  routes: {
    Thread: {
      path: "threads/:environmentId/:threadId",
      query: ["from"],
      screen: () => import("./ThreadRouteScreen")
    }
  }
}
