import { useEffect } from "react"
import { followModelCatalogs } from "./modelCatalogRefresh"

export default function ModelCatalogAutoRefresh() {
  useEffect(followModelCatalogs, [])
  return null
}
