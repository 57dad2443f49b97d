import { View } from "react-native"
import { StewardText } from "../look/StewardText"
import { writtenDay } from "../rules/assistantTime"
import type { useEarlierDays } from "../timeline/useEarlierDays"
import { ChatPill } from "./ChatPill"

const dayOf = (date: string): string => {
  const written = writtenDay(date)
  return written === null ? date : `${written.month}月${written.day}日`
}

/** Leads to what was said before, one day at a time. */
export function EarlierDays({
  isExhausted,
  isLoading,
  load,
  next
}: Pick<ReturnType<typeof useEarlierDays>, "isExhausted" | "isLoading" | "load" | "next">) {
  if (next !== null) {
    return (
      <View className="py-1.5">
        <ChatPill
          label={
            isLoading ? "正在加载更早记录…" : `加载更早记录 · ${dayOf(next.date)}（${next.messageCount} 条）`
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
