import type { Feature } from "../theme/navigation/feature"

export const updates: Feature = {
  workers: [() => import("./AppUpdateBanner"), () => import("./LaterScripts")]
}
