import type { Feature } from "../theme/navigation/feature"

export const threadList: Feature<object, { SettingsArchive: undefined }> = {
  settingsRoutes: {
    SettingsArchive: { path: "archive", screen: () => import("./archive/ArchivedThreadsRouteScreen") }
  },
  workers: [() => import("./arrangement/ThreadArrangementHost"), () => import("./changes/ThreadChanges")]
}
