import type { Feature } from "../theme/navigation/feature"

/** The pages draw their own headers. */
export const settings: Feature<
  { SettingsLegal: undefined },
  {
    Settings: undefined
    SettingsEnvironments: undefined
    SettingsAppearance: undefined
    SettingsClientStorage: undefined
  }
> = {
  routes: {
    SettingsLegal: {
      path: "settings/legal",
      presentation: "fullScreenModal",
      screen: () => import("./legal/SettingsLegalRouteScreen")
    }
  },
  settingsRoutes: {
    Settings: { path: "", screen: () => import("./SettingsRouteScreen") },
    SettingsEnvironments: {
      path: "environments",
      screen: () => import("./SettingsEnvironmentsRouteScreen")
    },
    SettingsAppearance: {
      path: "appearance",
      screen: () => import("./appearance/SettingsAppearanceRouteScreen")
    },
    SettingsClientStorage: {
      path: "client-storage",
      screen: () => import("./storage/SettingsClientStorageRouteScreen")
    }
  },
  workers: [() => import("./storage/OldFiles")]
}
