import { View } from "react-native"
import { dayLabel, localDateKey, writtenDate } from "../../theme/time/calendarDate"
import { StewardText } from "../look/StewardText"
import type { useEarlierDays } from "../timeline/useEarlierDays"
import { ChatPill } from "./ChatPill"

const dayOf = (text: string, now: number): string => {
  const date = writtenDate(text)
  return date === null ? text : dayLabel(date, localDateKey(new Date(now)))
}

/** Leads to what was said before, one day at a time. */
export function EarlierDays({
  isExhausted,
  isLoading,
  load,
  next,
  now
}: Pick<ReturnType<typeof useEarlierDays>, "isExhausted" | "isLoading" | "load" | "next"> & {
  readonly now: number
}) {
  if (next !== null) {
    return (
      <View className="py-1.5">
        <ChatPill
          label={
            isLoading
              ? "正在加载更早记录…"
              : `加载更早记录 · ${dayOf(next.date, now)}（${next.messageCount} 条）`
          }
          busy={isLoading}
          onPress={() => void load()}
        />
      </View>
    )
  }
  return (
    isExhausted && (
      <StewardText size={12.5} color="fgMuted" style={{ paddingVertical: 12 }}>
        没有更早的聊天了
      </StewardText>
    )
  )
}
