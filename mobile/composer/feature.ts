import type { Feature } from "../theme/navigation/feature"

export const composer: Feature = {
  workers: [() => import("./models/ModelCatalogAutoRefresh")]
}
