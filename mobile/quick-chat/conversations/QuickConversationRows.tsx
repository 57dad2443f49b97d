import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { RowText } from "../../theme/text/AppText"
import { localDateKey, shortSlashedDay } from "../../theme/time/calendarDate"
import { clockLabel } from "../../theme/time/clockLabel"
import { LongList } from "../../theme/views/LongList"
import type { QuickConversationSummary } from "../store/quickConversations"
import { quickConversationDisplayTitle } from "./conversationTexts"

const timeOf = (time: string): string => {
  const date = new Date(time)
  if (Number.isNaN(date.getTime())) return ""
  return `${shortSlashedDay(localDateKey(date), localDateKey(new Date()))} ${clockLabel(date)}`
}

function Row({
  conversation: { isRunning, lastActivityAt, title },
  onLongPress,
  onPress
}: {
  readonly conversation: QuickConversationSummary
  readonly onPress: () => void
  readonly onLongPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityHint="长按可以重命名或删除"
      delayLongPress={350}
      onLongPress={onLongPress}
      onPress={onPress}
      className="min-h-[74px] flex-row items-center gap-3 border-b border-separator px-4 active:bg-subtle"
    >
      <View className="h-10 w-10 items-center justify-center rounded-full bg-subtle">
        <SymbolView name="bubble.left" size={18} tintColorClassName="accent-icon" />
      </View>
      <View className="min-w-0 flex-1 gap-0.5">
        <RowText className="text-base">{quickConversationDisplayTitle(title)}</RowText>
        <RowText className="text-xs tabular-nums text-foreground-muted">
          {isRunning ? "回答中" : timeOf(lastActivityAt)}
        </RowText>
      </View>
      <SymbolView name="chevron.right" size={14} tintColorClassName="accent-chevron" />
    </Pressable>
  )
}

type OnRow = (conversation: QuickConversationSummary) => void

export function QuickConversationRows({
  bottomInset,
  conversations,
  onLongPress,
  onPress
}: {
  readonly conversations: ReadonlyArray<QuickConversationSummary>
  readonly bottomInset: number
  readonly onPress: OnRow
  readonly onLongPress: OnRow
}) {
  return (
    <LongList
      data={conversations}
      keyExtractor={({ id }) => id}
      estimatedItemSize={74}
      contentContainerStyle={{ paddingBottom: bottomInset }}
      renderItem={({ item }) => (
        <Row conversation={item} onLongPress={() => onLongPress(item)} onPress={() => onPress(item)} />
      )}
    />
  )
}
