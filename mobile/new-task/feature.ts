import type { Feature } from "../theme/navigation/feature"

export const newTask: Feature<
  {
    Home:
      | {
          readonly selectEnvironmentId?: string
          /** The case of a question that another screen has begun. */
          readonly environmentId?: string | undefined
          readonly projectId?: string | undefined
          /** "phone" for a question that the phone's own assistant answers. */
          readonly asks?: string | undefined
          /** The key of the question. Without one, and without its place, the screen shows the question of the tab. */
          readonly question?: string
        }
      | undefined
  },
  object,
  {
    NewTask:
      | {
          readonly selectionMode?: string
          readonly environmentId?: string
          readonly threadId?: string
          /** The draft for which a case is chosen. */
          readonly question?: string
        }
      | undefined
    NewTaskDraft: {
      readonly environmentId: string
      readonly projectId: string
      readonly title?: string
      readonly pendingTaskId?: string
      readonly draftId?: string
      /** The key of the question that was begun in this case. */
      readonly question?: string
      /** "sent" for a task that was sent just now: it is looked at, and not to be changed. */
      readonly from?: string
    }
    NewTaskEnvironment: { readonly selectionMode?: string; readonly question?: string } | undefined
    ThreadSettings: { readonly question: string } | undefined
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
