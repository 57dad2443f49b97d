import type { Feature } from "../theme/navigation/feature"

export const thread: Feature<{
  Thread: { readonly environmentId: string; readonly threadId: string; readonly from?: "list" }
}> = {
  routes: {
    Thread: {
      path: "threads/:environmentId/:threadId",
      query: ["from"],
      screen: () => import("./ThreadRouteScreen")
    }
  }
}
