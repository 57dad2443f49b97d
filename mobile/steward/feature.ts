import type { Feature } from "../theme/navigation/feature"

export const steward: Feature<{
  Steward:
    | {
        /** The computer that has the case. */
        readonly environmentId?: string
        readonly projectId?: string
        readonly projectTitle?: string
        /** "1" shows a sample of every card. */
        readonly showcase?: string
      }
    | undefined
}> = {
  routes: {
    Steward: {
      path: "steward",
      presentation: "card",
      query: ["environmentId", "projectId", "projectTitle", "showcase"],
      screen: () => import("./screen/StewardRouteScreen")
    }
  },
  workers: [() => import("./dismissed/DismissalTeller")],
  cleaners: [() => import("./drafts/earlierDraftsCleaner")]
}
