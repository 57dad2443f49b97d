import { resolveEnvironmentMachineKind } from "@quarnix/contracts/server/serverConfig"
import { memo } from "react"
import { View } from "react-native"
import { ownTitle, titleBesideComputer } from "../../connection/caseNames"
import { EnvironmentMachineSymbol } from "../../connection/computers/EnvironmentMachineSymbol"
import { useEnvironmentServerConfig } from "../../connection/environmentServers"
import { caseKindBadge } from "../../docket/caseKindBadge"
import { KindBadge } from "../../docket/KindBadge"
import { AppText, RowTextWithEnd } from "../../theme/text/AppText"
import { relativeTime } from "../../theme/time/relativeTime"
import { IconButton } from "../../theme/views/IconButton"
import { SwipeRow } from "../../theme/views/swipe/SwipeRow"
import type { SwipePlan } from "../../theme/views/swipe/swipeRules"
import { unarchiveThread } from "../actions/threadListActions"
import { ROW_LEAVES } from "../changes/leavingThreads"
import { archivedTime, type ArchivedRow } from "./archivedThreads"

/** An archived conversation. A swipe or its button brings it back into the list. */
export const ArchivedThreadRow = memo(function ArchivedThreadRow({
  environmentLabel,
  isLeaving,
  now,
  row: { key, project, thread }
}: {
  readonly row: ArchivedRow
  /** Null if all rows are of the same computer. */
  readonly environmentLabel: string | null
  readonly now: number
  readonly isLeaving: boolean
}) {
  const machine = resolveEnvironmentMachineKind(useEnvironmentServerConfig(thread.environmentId))
  const accessibilityLabel = `取消归档：${thread.title}`
  const badge = caseKindBadge(ownTitle(project))
  const unarchive = () => void unarchiveThread(thread)
  const planNow = (): SwipePlan => [
    { label: "取消归档", icon: "tray", accessibilityLabel, onPress: unarchive }
  ]
  return (
    <SwipeRow id={key} planNow={planNow} leaving={isLeaving ? ROW_LEAVES : null}>
      <View className="min-h-[72px] flex-row items-center gap-3 py-2.5 pl-4 pr-2">
        <View className="min-w-0 flex-1">
          <AppText numberOfLines={2} className="font-orvel-medium text-base">
            {thread.title}
          </AppText>
          <View className="mt-0.5 flex-row items-center gap-1.5">
            {badge !== null && <KindBadge label={badge} />}
            <RowTextWithEnd
              className="text-sm text-foreground-muted"
              end={environmentLabel === null ? "" : ` · ${environmentLabel}`}
            >
              {titleBesideComputer(project)}
            </RowTextWithEnd>
          </View>
        </View>
        <View className="items-end gap-1">
          <AppText className="text-xs tabular-nums text-foreground-muted">
            {relativeTime(archivedTime(thread), now)}
          </AppText>
          <EnvironmentMachineSymbol kind={machine} size={14} tintColorClassName="accent-icon-subtle" />
        </View>
        <IconButton icon="tray.and.arrow.up" label={accessibilityLabel} onPress={unarchive} />
      </View>
    </SwipeRow>
  )
})
