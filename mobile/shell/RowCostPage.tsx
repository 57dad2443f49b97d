import { useAtomValue } from "@effect/atom-react/Hooks"
import { type ReactElement, useState } from "react"
import { View } from "react-native"
import { useProjects } from "../connection/environmentProjects"
import { useThreadShells } from "../connection/environmentThreadShells"
import { quickConversationsAtom } from "../quick-chat/cells/quickChatAtoms"
import { QuickConversationRows } from "../quick-chat/conversations/QuickConversationRows"
import { StewardChatTab } from "../steward/chat/StewardChatTab"
import { ASSISTANT_SHEET_REFRESH_MS, useAssistant } from "../steward/data/useAssistant"
import { openDesk } from "../steward/desk/stewardDesk"
import { headlineText } from "../steward/rules/assistantCardView"
import { StewardLook } from "../theme/steward/StewardLook"
import { AppText } from "../theme/text/AppText"
import { ControlPill } from "../theme/views/ControlPill"
import { ConversationScroll } from "../theme/views/conversation/ConversationScroll"
import { LongList } from "../theme/views/LongList"
import { ConversationList } from "../thread-list/list/ConversationList"
import { ShelvedConversationList } from "../thread-list/list/ShelvedConversationList"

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

function StewardRows({ environmentId }: { readonly environmentId: string }) {
  const [desk] = useState(() => openDesk(environmentId, nothing))
  return (
    <StewardLook>
      <StewardChatTab desk={desk} plays={[]} isSeen />
    </StewardLook>
  )
}

/** The user's conversation with the steward. */
function Steward({ asLines = false }: { readonly asLines?: boolean }) {
  const { environmentId, snapshot } = useAssistant({
    active: false,
    intervalMs: ASSISTANT_SHEET_REFRESH_MS
  })
  if (snapshot === null || environmentId === null) return null
  if (asLines) {
    const said = (snapshot.messages ?? []).map(({ content, id }) => ({ id, title: content }))
    const brought = snapshot.waiting.map((card) => ({ id: card.id, title: headlineText(card) }))
    return (
      <ConversationScroll
        items={[...said, ...brought]}
        keyOf={({ id }) => id}
        renderItem={({ title }) => <AppText className="min-h-14 px-4">{title}</AppText>}
        bottomInset={0}
        onFollowChange={nothing}
      />
    )
  }
  return <StewardRows environmentId={environmentId} />
}

/** The user's own conversations, opened as the app shows them or as bare lines: the difference is what a row costs. */
export default function RowCostPage() {
  const threads = useThreadShells()
  const projects = useProjects()
  const quick = useAtomValue(quickConversationsAtom).value ?? []
  const [shown, setShown] = useState<string | null>(null)
  const conversations = {
    threads,
    projects,
    searchQuery: "",
    statusFilter: "all",
    emptyState: <View />,
    bottomInset: 24,
    onSelectThread: nothing,
    onSelectPendingTask: nothing
  } as const
  const lists: Readonly<Record<string, ReactElement>> = {
    会话: <ConversationList {...conversations} />,
    会话卡片: <ShelvedConversationList {...conversations} />,
    会话的文字: <Lines of={threads} />,
    对话: (
      <QuickConversationRows conversations={quick} bottomInset={24} onPress={nothing} onLongPress={nothing} />
    ),
    对话的文字: <Lines of={quick} />,
    律助: <Steward />,
    律助的文字: <Steward asLines />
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
