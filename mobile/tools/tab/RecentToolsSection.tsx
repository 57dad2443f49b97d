import { View } from "react-native"
import { caseKindBadge } from "../../docket/caseKindBadge"
import { KindBadge } from "../../docket/KindBadge"
import { AppText, RowText, RowTextWithEnd } from "../../theme/text/AppText"
import { useNow } from "../../theme/time/useNow"
import { formatRecentToolMeta, type RecentToolEntry, selectDisplayedRecentTools } from "../recentTools"
import { useRecentTools } from "../recentToolUses"
import { toolByKey } from "../toolCatalogue"
import { RoundSymbol, TabRow, TabSection } from "./TabSection"
import { useOpenTool } from "./useOpenTool"

function RecentPdfThumb() {
  return (
    <View className="h-10 w-10 items-center justify-center">
      <View className="h-10 w-8 justify-end rounded-md border border-border bg-card p-0.5">
        <View className="items-center rounded-sm bg-danger">
          {/* Part of a picture, which does not grow with the letters. */}
          <AppText
            allowFontScaling={false}
            className="text-[10px] leading-[14px] font-bold text-danger-foreground"
          >
            PDF
          </AppText>
        </View>
      </View>
    </View>
  )
}

function RecentToolRow({
  entry,
  now,
  onPress
}: {
  readonly entry: RecentToolEntry
  readonly now: number
  readonly onPress: () => void
}) {
  const meta = formatRecentToolMeta(entry, now)
  const badge = entry.projectTitle === null ? null : caseKindBadge(entry.projectTitle)
  return (
    <TabRow
      label={`${entry.title}，${meta.start}${meta.end}`}
      leading={
        entry.tool === "image" ? (
          <RecentPdfThumb />
        ) : (
          <RoundSymbol name={toolByKey(entry.tool)?.symbol ?? "wrench.and.screwdriver"} />
        )
      }
      onPress={onPress}
    >
      <RowText className="text-base">{entry.title}</RowText>
      <View className="flex-row items-center gap-1.5">
        {badge !== null && <KindBadge label={badge} />}
        <RowTextWithEnd end={meta.end} className="text-xs text-foreground-muted">
          {meta.start}
        </RowTextWithEnd>
      </View>
    </TabRow>
  )
}

export function RecentToolsSection({ isSeen }: { readonly isSeen: boolean }) {
  const open = useOpenTool()
  const recent = useRecentTools(isSeen)
  const now = useNow(isSeen)
  const entries = selectDisplayedRecentTools(recent)
  if (entries.length === 0) return null
  return (
    <TabSection title="最近用过">
      {entries.map((entry) => (
        <RecentToolRow
          key={`${entry.tool}:${entry.title}:${entry.at}`}
          entry={entry}
          now={now}
          onPress={() => open(entry.tool)}
        />
      ))}
    </TabSection>
  )
}
