import type {
  VeskoraAssistantHistoryDaySummary,
  VeskoraAssistantMessage
} from "@quarnix/contracts/product/assistantSnapshot"
import { compareText } from "@quarnix/shared/compareText"
import { localDateKey } from "../../theme/time/calendarDate"
import { parseAssistantTime } from "../rules/assistantTime"

/** What was said on earlier days, by the day: "2026-12-14". */
export type StewardHistory = ReadonlyMap<string, ReadonlyArray<VeskoraAssistantMessage>>

const timeOf = ({ createdAt }: VeskoraAssistantMessage): number =>
  parseAssistantTime(createdAt)?.getTime() ?? Number.NaN

const compareMessages = (a: VeskoraAssistantMessage, b: VeskoraAssistantMessage): number =>
  timeOf(a) - timeOf(b) || compareText(a.createdAt, b.createdAt)

/** All messages, oldest first. Of a message that is in both lists, the one in `live` is taken. */
export const mergeStewardHistoryMessages = (
  history: StewardHistory,
  live: ReadonlyArray<VeskoraAssistantMessage>
): ReadonlyArray<VeskoraAssistantMessage> => {
  if (history.size === 0) return live
  const seen = new Set<string>()
  const isNew = ({ id }: VeskoraAssistantMessage) => !seen.has(id) && seen.add(id)
  const ownLive = live.filter(isNew)
  const days = [...history].toSorted(([a], [b]) => compareText(a, b))
  return [...days.flatMap(([, messages]) => messages).filter(isNew), ...ownLive].toSorted(compareMessages)
}

/** The latest day that has more messages than are shown. */
export const nextEarlierDay = (
  days: ReadonlyArray<VeskoraAssistantHistoryDaySummary>,
  loaded: StewardHistory,
  shown: ReadonlyArray<VeskoraAssistantMessage>
): VeskoraAssistantHistoryDaySummary | null => {
  const counts = new Map<string, number>()
  for (const { createdAt } of shown) {
    const date = parseAssistantTime(createdAt)
    if (date === null) continue
    const day = localDateKey(date)
    counts.set(day, (counts.get(day) ?? 0) + 1)
  }
  const first = [...counts.keys()].toSorted()[0]
  const isPending = ({ date, messageCount }: VeskoraAssistantHistoryDaySummary) =>
    messageCount > 0 &&
    !loaded.has(date) &&
    (first === undefined || date < first || messageCount > (counts.get(date) ?? 0))
  return days.filter(isPending).toSorted((a, b) => (a.date < b.date ? 1 : -1))[0] ?? null
}
