import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { Pressable, ScrollView, View } from "react-native"
import { decorateCaseEntries } from "../../cases/decorateCaseEntries"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { useProjects } from "../../connection/environmentProjects"
import { useThreadShells } from "../../connection/environmentThreadShells"
import { quickConversationsAtom } from "../../quick-chat/cells/quickChatAtoms"
import { quickConversationDisplayTitle } from "../../quick-chat/conversations/conversationTexts"
import { SymbolView } from "../../theme/icons/SymbolView"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { joinClasses } from "../../theme/joinClasses"
import { AppText, RowText } from "../../theme/text/AppText"
import { useNow } from "../../theme/useNow"
import { ListNote } from "../../theme/views/ListNote"
import { openSettings } from "../../theme/views/openSettings"
import { SearchField } from "../../theme/views/SearchField"
import { buildCaseListEntries, caseEntryKey } from "../caseListEntries"
import { activityTime } from "../status/conversationStatus"
import { timeOf } from "../order/threadOrder"
import {
  buildActiveGroups,
  formatRecentThreadTime,
  groupRecentByDay,
  matchesDrawerQuery
} from "./chatsDrawer"

const SEGMENTS = [
  { key: "active", label: "在办" },
  { key: "recent", label: "最近" }
] as const
type Segment = (typeof SEGMENTS)[number]["key"]

interface ConversationRowProps {
  readonly title: string
  /** ISO 8601. */
  readonly at: string
  readonly now: number
  /** Where it belongs. */
  readonly place?: string | undefined
  readonly onPress: () => void
}

function ConversationRow({ at, now, onPress, place, title }: ConversationRowProps) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      className="min-h-11 flex-row items-center gap-3 py-1.5 active:opacity-60"
    >
      <View className="min-w-0 flex-1">
        <RowText className="text-base">{title}</RowText>
        {place !== undefined && <RowText className="text-xs text-foreground-muted">{place}</RowText>}
      </View>
      <AppText className="text-xs tabular-nums text-foreground-muted">
        {formatRecentThreadTime(at, now)}
      </AppText>
    </Pressable>
  )
}

function FootLink({
  icon,
  label,
  onPress
}: {
  readonly icon: SymbolName
  readonly label: string
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      className="mx-[18px] min-h-12 flex-row items-center gap-2.5 border-t border-border-subtle active:opacity-60"
    >
      <SymbolView name={icon} size={19} tintColorClassName="accent-icon" />
      <AppText className="flex-1 text-base">{label}</AppText>
      <SymbolView name="chevron.right" size={14} tintColorClassName="accent-chevron" />
    </Pressable>
  )
}

const Nothing = () => <ListNote text="还没有会话" />

/** Every conversation, by its case or by its day. */
export function ChatsDrawerContent({ onLeave }: { readonly onLeave: () => void }) {
  const navigation = useNavigation()
  const now = useNow()
  const computers = useTabEnvironments()
  const projects = useProjects()
  const allThreads = useThreadShells()
  const [segment, setSegment] = useState<Segment>("active")
  const [query, setQuery] = useState("")
  const [expandedKeys, setExpandedKeys] = useState<ReadonlySet<string>>(new Set())

  const threads = allThreads.filter(
    ({ archivedAt, environmentId }) =>
      archivedAt === null && !computers.hiddenEnvironmentIds.has(environmentId)
  )
  const entries = decorateCaseEntries({
    ...computers,
    entries: buildCaseListEntries({ projects, threads })
  })
  const caseTitles = new Map(entries.map((entry) => [caseEntryKey(entry), entry.title]))

  const quickConversations = useAtomValue(quickConversationsAtom).value ?? []

  const leaveTo = (go: () => void) => () => {
    onLeave()
    go()
  }
  const opening = ({ environmentId, id }: ScopedThreadShell) =>
    leaveTo(() => navigation.navigate("Thread", { environmentId, threadId: id, from: "list" }))

  const byCase = () => {
    const groups = buildActiveGroups({ entries, threads, query, expandedKeys })
    if (groups.length === 0) return <Nothing />
    return groups.map(({ entry, hiddenCount, key, total, visible }) => (
      <View key={key} className="pb-2">
        <View className="min-h-11 flex-row items-center gap-2.5">
          <SymbolView name="folder" size={19} tintColorClassName="accent-icon" />
          <RowText accessibilityRole="header" className="flex-1 font-orvel-semibold text-base">
            {entry.title}
          </RowText>
        </View>
        <View className="ml-2 border-l border-border-subtle pl-5">
          {visible.map((thread) => (
            <ConversationRow
              key={thread.id}
              title={thread.title}
              at={activityTime(thread)}
              now={now}
              onPress={opening(thread)}
            />
          ))}
          {hiddenCount > 0 && (
            <Pressable
              accessibilityRole="button"
              onPress={() => setExpandedKeys(new Set([...expandedKeys, key]))}
              className="min-h-11 flex-row items-center gap-1.5 active:opacity-60"
            >
              <AppText className="text-sm text-foreground-muted">{`显示全部 ${total} 个`}</AppText>
              <SymbolView name="chevron.down" size={13} tintColorClassName="accent-icon-muted" />
            </Pressable>
          )}
        </View>
      </View>
    ))
  }

  const byDay = () => {
    const recent = [
      ...threads.map((thread) => ({
        key: `${thread.environmentId} ${thread.id}`,
        title: thread.title,
        at: activityTime(thread),
        place: caseTitles.get(caseEntryKey(thread)),
        onPress: opening(thread)
      })),
      ...quickConversations.map(({ id, isRunning, lastActivityAt, title }) => ({
        key: id,
        title: quickConversationDisplayTitle(title),
        at: lastActivityAt,
        place: isRunning ? "回答中" : "对话",
        onPress: leaveTo(() => navigation.navigate("QuickChat", { conversationId: id, fromList: true }))
      }))
    ]
    const found = recent
      .filter(({ title }) => matchesDrawerQuery(title, query))
      .toSorted((a, b) => timeOf(b.at) - timeOf(a.at))
    if (found.length === 0) return <Nothing />
    return groupRecentByDay(found, ({ at }) => at, now).map(({ items, key, label }) => (
      <View key={key} className="pb-3">
        <AppText
          accessibilityRole="header"
          className="py-1 font-orvel-semibold text-xs text-foreground-muted"
        >
          {label}
        </AppText>
        {items.map(({ key: rowKey, ...row }) => (
          <ConversationRow key={rowKey} {...row} now={now} />
        ))}
      </View>
    ))
  }

  return (
    <View className="min-h-0 flex-1">
      <View className="gap-3.5 px-[18px] pt-2.5">
        <View className="flex-row">
          <SearchField label="搜索会话" value={query} onChange={setQuery} />
        </View>
        <View accessibilityRole="tablist" className="flex-row rounded-full bg-subtle p-1">
          {SEGMENTS.map(({ key, label }) => (
            <Pressable
              key={key}
              accessibilityRole="tab"
              aria-selected={key === segment}
              onPress={() => setSegment(key)}
              className={joinClasses(
                "min-h-9 flex-1 flex-row items-center justify-center gap-1.5 rounded-full",
                key === segment && "bg-card"
              )}
            >
              <AppText
                className={key === segment ? "font-orvel-semibold text-sm" : "font-orvel-medium text-sm"}
              >
                {label}
              </AppText>
              {key === "active" && (
                <AppText className="text-sm tabular-nums text-foreground-muted">
                  {entries.filter(({ threadCount }) => threadCount > 0).length}
                </AppText>
              )}
            </Pressable>
          ))}
        </View>
      </View>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        showsVerticalScrollIndicator={false}
        contentContainerClassName="px-[18px] pb-4 pt-3"
      >
        {segment === "active" ? byCase() : byDay()}
      </ScrollView>
      <FootLink icon="bubble.left" label="会话列表" onPress={leaveTo(() => navigation.navigate("Threads"))} />
      <FootLink
        icon="tray"
        label="已归档会话"
        onPress={leaveTo(() =>
          openSettings(navigation, { screen: "SettingsContent", params: { screen: "SettingsArchive" } })
        )}
      />
    </View>
  )
}
