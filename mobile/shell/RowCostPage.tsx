import { useAtomValue } from "@effect/atom-react/Hooks"
import { type ReactElement, useState } from "react"
import { View } from "react-native"
import { useProjects } from "../connection/environmentProjects"
import { useThreadShells } from "../connection/environmentThreadShells"
import { quickConversationsAtom } from "../quick-chat/cells/quickChatAtoms"
import { QuickConversationRows } from "../quick-chat/conversations/QuickConversationRows"
import { AppText } from "../theme/text/AppText"
import { ControlPill } from "../theme/views/ControlPill"
import { LongList } from "../theme/views/LongList"
import { ConversationList } from "../thread-list/list/ConversationList"

const nothing = () => {}

function Lines({ of }: { readonly of: ReadonlyArray<{ readonly id: string; readonly title: string }> }) {
  return (
    <LongList
      data={of}
      keyExtractor={({ id }) => id}
      estimatedItemSize={60}
      renderItem={({ item }) => <AppText className="min-h-14 px-4">{item.title}</AppText>}
    />
  )
}

/** The user's own conversations, opened as the app shows them or as bare lines: the difference is what a row costs. */
export default function RowCostPage() {
  const threads = useThreadShells()
  const projects = useProjects()
  const quick = useAtomValue(quickConversationsAtom).value ?? []
  const [shown, setShown] = useState<string | null>(null)
  const lists: Readonly<Record<string, ReactElement>> = {
    会话: (
      <ConversationList
        threads={threads}
        projects={projects}
        searchQuery=""
        statusFilter="all"
        emptyState={<View />}
        bottomInset={24}
        onSelectThread={nothing}
        onSelectPendingTask={nothing}
      />
    ),
    会话的文字: <Lines of={threads} />,
    对话: (
      <QuickConversationRows conversations={quick} bottomInset={24} onPress={nothing} onLongPress={nothing} />
    ),
    对话的文字: <Lines of={quick} />
  }
  return (
    <View className="flex-1 bg-screen">
      <View className="flex-row flex-wrap gap-3 p-4">
        {Object.keys(lists).map((name) => (
          <ControlPill key={name} variant="neutral" label={name} onPress={() => setShown(name)} />
        ))}
        <ControlPill variant="neutral" label="清空" onPress={() => setShown(null)} />
        <AppText className="self-center text-sm">{threads.length} 个会话</AppText>
        <AppText className="self-center text-sm">{quick.length} 条对话</AppText>
      </View>
      {shown !== null && lists[shown]}
    </View>
  )
}
