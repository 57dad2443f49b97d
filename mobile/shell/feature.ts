import type { Feature } from "../theme/navigation/feature"

export const shell: Feature<{
  MainTabs:
    | {
        readonly tab?: string
        /** The conversation beside the list, where there is room for both. */
        readonly environmentId?: string | undefined
        readonly threadId?: string | undefined
        /** The case beside the list, with its computer. */
        readonly caseEnvironmentId?: string | undefined
        readonly projectId?: string | undefined
        /** The open tab of that case. */
        readonly caseTab?: string | undefined
      }
    | undefined
  Threads: undefined
  Computer: { readonly tab?: string } | undefined
  NotFound: undefined
}> = {
  routes: {
    // Its screen comes with the app, which opens on it.
    MainTabs: {
      path: "",
      query: ["tab", "environmentId", "threadId", "caseEnvironmentId", "projectId", "caseTab"]
    },
    Threads: { path: "conversations", screen: () => import("../thread-list/ThreadsRouteScreen") },
    Computer: {
      path: "computer",
      title: "电脑",
      query: ["tab"],
      screen: () => import("./computer/ComputerRouteScreen")
    },
    NotFound: { path: "*", screen: () => import("./NotFoundScreen") }
  },
  workers: [() => import("./ScreensAhead")],
  cleaners: [() => import("../start/firstPictureCleaner")]
}
