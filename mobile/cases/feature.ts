import type { Feature } from "../theme/navigation/feature"

export const cases: Feature<{
  Cases: undefined
  CaseThreads: { readonly environmentId: string; readonly projectId: string; readonly tab?: string }
}> = {
  tabs: { cases: () => import("./CasesTab") },
  routes: {
    Cases: { path: "cases", title: "案件", tab: "cases", screen: () => import("./CasesRouteScreen") },
    CaseThreads: {
      path: "cases/:environmentId/:projectId",
      query: ["tab"],
      screen: () => import("./CaseThreadsRouteScreen")
    }
  }
}
