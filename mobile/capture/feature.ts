import type { Feature } from "../theme/navigation/feature"

interface CaptureGiven {
  readonly environmentId?: string
  readonly projectId?: string
  readonly projectTitle?: string
}

export const capture: Feature<{
  CaptureTodo: CaptureGiven | undefined
  CaptureEvent: CaptureGiven | undefined
}> = {
  routes: {
    CaptureTodo: {
      path: "capture/todo",
      presentation: "card",
      query: ["environmentId", "projectId", "projectTitle"],
      screen: () => import("./sheets/CaptureTodoRouteScreen")
    },
    CaptureEvent: {
      path: "capture/event",
      presentation: "card",
      query: ["environmentId", "projectId", "projectTitle"],
      screen: () => import("./sheets/CaptureEventRouteScreen")
    }
  },
  workers: [() => import("./recording/CaptureHost"), () => import("./accessory/RootCaptureAccessory")],
  cleaners: [() => import("./captureCleaner")]
}
