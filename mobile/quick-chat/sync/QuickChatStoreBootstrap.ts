import { logFailure } from "@quarnix/shared/logFailure"
import { useEffect } from "react"
import { settleQuestionsOnTheirWay } from "../composer/questionsOnTheirWay"
import { startQuickChatSync } from "./quickSyncRuntime"

export default function QuickChatStoreBootstrap() {
  useEffect(startQuickChatSync, [])
  useEffect(() => {
    settleQuestionsOnTheirWay().catch((error: unknown) =>
      logFailure("[quick-chat] could not settle what was being sent", error)
    )
  }, [])
  return null
}
