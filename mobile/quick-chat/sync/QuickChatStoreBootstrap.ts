import { useEffect } from "react"
import { startQuickChatSync } from "./quickSyncRuntime"

export default function QuickChatStoreBootstrap() {
  useEffect(startQuickChatSync, [])
  return null
}
