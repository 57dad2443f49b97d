import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { useState } from "react"
import { showAlert } from "../../platform/screen/alerts"
import { tellAway } from "../chat/pressing"
import { fetchAssistantHistoryDay } from "../data/assistantCommands"
import { reachSoon } from "../data/stewardReach"
import { mergeStewardHistoryMessages, nextEarlierDay, type StewardHistory } from "./earlierDays"

const NONE: StewardHistory = new Map()
const NO_MESSAGES: NonNullable<VeskoraAssistantSnapshot["messages"]> = []

/** What was said on days before those that the steward's answer holds, fetched day by day. */
export const useEarlierDays = (
  environmentId: string,
  { conversationId, historyDays = [], messages: live = NO_MESSAGES }: VeskoraAssistantSnapshot
) => {
  const conversation = JSON.stringify([environmentId, conversationId])
  const [loaded, setLoaded] = useState<Readonly<Record<string, StewardHistory>>>({})
  const [loading, setLoading] = useState<string | null>(null)
  const days = loaded[conversation] ?? NONE
  const next = nextEarlierDay(historyDays, days, live)

  const load = async () => {
    if (next === null || loading === conversation) return
    setLoading(conversation)
    const { reachable } = await reachSoon(environmentId)
    const day = reachable ? await fetchAssistantHistoryDay({ environmentId, date: next.date }) : null
    setLoading((current) => (current === conversation ? null : current))
    if (day === null) return void tellAway("连上电脑后即可查看更早历史记录。")
    if (!day.ok) return showAlert("加载失败", day.message, [{ text: "好" }])
    setLoaded((all) => ({
      ...all,
      [conversation]: new Map(all[conversation]).set(next.date, day.messages)
    }))
  }

  const shown = new Set(live.map(({ id }) => id))
  const earlier = mergeStewardHistoryMessages(days, []).filter(({ id }) => !shown.has(id))
  return {
    messages: earlier.length === 0 ? live : [...earlier, ...live],
    next,
    isLoading: loading === conversation,
    /** True once all earlier days have been fetched. */
    isExhausted: next === null && earlier.length > 0,
    load
  }
}
