import { useEffect } from "react"
import { startOfflineSync } from "./offlineSync"

export default function OfflineSyncBootstrap() {
  useEffect(startOfflineSync, [])
  return null
}
