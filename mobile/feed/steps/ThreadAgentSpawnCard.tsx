import { Pressable, View } from "react-native"
import { tick } from "../../platform/screen/tick"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { copyTextWithHaptic } from "../../theme/text/copyText"
import type { AgentMemberSummary, AgentTone } from "../rows/agentSpawnSummary"
import type { AgentSpawnRow } from "../rows/threadFeedRow"
import { ShimmeringText } from "./ShimmeringText"
import { ThreadDisclosureChevron } from "./ThreadDisclosureChevron"
import { WorkLogIcon } from "./WorkLogIcon"

const TONE_DOT: Readonly<Record<AgentTone, string>> = {
  working: "bg-adaptive-sky-600-400",
  completed: "bg-adaptive-emerald-600-400",
  failed: "bg-adaptive-rose-600-400",
  stopped: "bg-foreground-muted"
}

function ToneDot({ tone }: { readonly tone: AgentTone }) {
  return <View className={joinClasses("h-1.5 w-1.5 rounded-full", TONE_DOT[tone])} />
}

function Member({ detail, status, title, tone }: AgentMemberSummary) {
  return (
    <View className="gap-1 py-1.5">
      <View className="flex-row items-center gap-2">
        <ToneDot tone={tone} />
        <AppText numberOfLines={1} className="min-w-0 flex-1 text-sm">
          {title}
        </AppText>
        <AppText className="text-xs text-foreground-muted">{status}</AppText>
      </View>
      {detail !== undefined && (
        <AppText selectable numberOfLines={6} className="pl-3.5 text-xs text-foreground-muted">
          {detail}
        </AppText>
      )}
    </View>
  )
}

interface ThreadAgentSpawnCardProps {
  readonly row: AgentSpawnRow
  readonly onToggle: () => void
}

/** Agents that the agent has sent out, and how far they are. */
export function ThreadAgentSpawnCard({ onToggle, row }: ThreadAgentSpawnCardProps) {
  const { activity, expanded, summary } = row
  const { members, status, title, tone } = summary
  const hasMembers = members.length > 0
  return (
    <View className="rounded-2xl border border-border bg-card">
      <Pressable
        accessibilityRole={hasMembers ? "button" : undefined}
        accessibilityLabel={`${title}，${status}`}
        accessibilityHint={
          hasMembers ? `${expanded ? "隐藏" : "显示"} ${members.length} 个子助手，长按复制` : "长按复制"
        }
        aria-expanded={hasMembers ? expanded : undefined}
        onPress={
          hasMembers
            ? () => {
                tick()
                onToggle()
              }
            : undefined
        }
        onLongPress={() =>
          copyTextWithHaptic(activity.getCopyText(), { target: "thread-work-row", feedback: "selection" })
        }
        className="min-h-14 flex-row items-center gap-2.5 rounded-2xl px-3 py-2 active:bg-subtle"
      >
        <WorkLogIcon icon={{ ios: "sparkles", android: "auto_awesome" }} />
        <View className="min-w-0 flex-1">
          <AppText numberOfLines={1} className="font-orvel-medium text-sm">
            {title}
          </AppText>
          <View className="flex-row items-center gap-1.5">
            <ToneDot tone={tone} />
            {tone === "working" ? (
              <ShimmeringText text={status} className="text-xs" />
            ) : (
              <AppText numberOfLines={1} className="min-w-0 flex-1 text-xs text-foreground-muted">
                {status}
              </AppText>
            )}
          </View>
        </View>
        {hasMembers && <ThreadDisclosureChevron expanded={expanded} collapsedDirection="down" size={13} />}
      </Pressable>
      {expanded && hasMembers && (
        <View className="mb-2 ml-[21px] mr-3 border-l border-border pl-4">
          {members.map((member, index) => (
            <Member key={index} {...member} />
          ))}
        </View>
      )}
    </View>
  )
}
