import { useState } from "react"
import { View } from "react-native"
import { useProjects } from "../connection/environmentProjects"
import { useThreadShells } from "../connection/environmentThreadShells"
import { AppText } from "../theme/text/AppText"
import { ControlPill } from "../theme/views/ControlPill"
import { LongList } from "../theme/views/LongList"
import { ConversationList } from "./list/ConversationList"

/** The user's own conversations, opened as the app shows them or as bare lines: the difference is what a row costs. */
export default function RowCostPage() {
  const threads = useThreadShells()
  const projects = useProjects()
  const [shown, setShown] = useState<"conversations" | "lines" | null>(null)
  return (
    <View className="flex-1 bg-screen">
      <View className="flex-row gap-3 p-4">
        <ControlPill variant="neutral" label="会话" onPress={() => setShown("conversations")} />
        <ControlPill variant="neutral" label="文字" onPress={() => setShown("lines")} />
        <ControlPill variant="neutral" label="清空" onPress={() => setShown(null)} />
        <AppText className="self-center text-sm">{threads.length} 个会话</AppText>
      </View>
      {shown === "conversations" && (
        <ConversationList
          threads={threads}
          projects={projects}
          searchQuery=""
          statusFilter="all"
          emptyState={<View />}
          bottomInset={24}
          onSelectThread={() => {}}
          onSelectPendingTask={() => {}}
        />
      )}
      {shown === "lines" && (
        <LongList
          data={threads}
          keyExtractor={({ id }) => id}
          estimatedItemSize={60}
          renderItem={({ item }) => <AppText className="min-h-14 px-4">{item.title}</AppText>}
        />
      )}
    </View>
  )
}
