import type { Feature } from "../theme/navigation/feature"

export const settings: Feature<object, { Settings: undefined }> = {
  settingsRoutes: { Settings: { path: "", title: "我的", screen: () => import("./SettingsRouteScreen") } }
}
