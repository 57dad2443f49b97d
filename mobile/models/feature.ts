import type { Feature } from "../theme/navigation/feature"

export const models: Feature = {
  workers: [() => import("./ModelCatalogAutoRefresh")]
}
