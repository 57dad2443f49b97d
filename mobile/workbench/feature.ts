import type { Feature } from "../theme/navigation/feature"

export const workbench: Feature<{
  WorkbenchTasks: { readonly environmentId?: string; readonly projectId?: string } | undefined
}> = {
  routes: {
    WorkbenchTasks: {
      path: "workbench/tasks",
      query: ["environmentId", "projectId"],
      screen: () => import("./screens/WorkbenchTasksRouteScreen")
    }
  }
}
