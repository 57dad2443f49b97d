import type { Feature } from "../theme/navigation/feature"

export const newTask: Feature<
  {
    Home:
      | {
          readonly selectEnvironmentId?: string
          /** What the question is about, where it was begun there. */
          readonly environmentId?: string
          readonly projectId?: string
          /** "phone" for a question that was begun for the phone's own assistant. */
          readonly asks?: string
        }
      | undefined
  },
  object,
  {
    NewTask:
      | { readonly selectionMode?: string; readonly environmentId?: string; readonly threadId?: string }
      | undefined
    NewTaskDraft: {
      readonly environmentId: string
      readonly projectId: string
      readonly title?: string
      readonly pendingTaskId?: string
      readonly draftId?: string
      /** "sent" for a task that was sent just now: it is looked at, and not to be changed. */
      readonly from?: string
    }
    NewTaskEnvironment: { readonly selectionMode?: string } | undefined
    ThreadSettings: undefined
  }
> = {
  routes: {
    Home: {
      path: "chat",
      query: ["selectEnvironmentId", "environmentId", "projectId", "asks"],
      screen: () => import("./home/HomeRouteScreen")
    }
  },
  newTaskRoutes: {
    NewTask: {
      path: "",
      query: ["selectionMode", "environmentId", "threadId"],
      screen: () => import("./cases/NewTaskRouteScreen")
    },
    NewTaskDraft: {
      path: "draft",
      query: ["environmentId", "projectId", "title", "pendingTaskId", "draftId", "from"],
      screen: () => import("./NewTaskDraftRouteScreen")
    },
    NewTaskEnvironment: {
      path: "draft/environment",
      query: ["selectionMode"],
      screen: () => import("./NewTaskEnvironmentPickerRouteScreen")
    },
    ThreadSettings: {
      path: "draft/settings",
      presentation: "card",
      screen: () => import("./settings/NewTaskThreadSettingsRouteScreen")
    }
  }
}
