import { useAtomValue } from "@effect/atom-react/Hooks"
import { useState } from "react"
import { useArchivedThreadSnapshots } from "../../connection/archivedThreadSnapshots"
import { useWorkspaceState } from "../../connection/computers/environments"
import { SectionHeading } from "../../theme/views/SectionHeading"
import { ThemedSwitch } from "../../theme/views/ThemedSwitch"
import { useSettingsPages } from "../useSettingsPages"
import { formatAutoSettleDaysValue } from "./autoSettleDays"
import { AutoSettleDaysModal } from "./AutoSettleDaysModal"
import { MeFlatGroup, MeFlatRow, RowButton } from "./MeRows"
import { QuickSyncRow } from "./QuickSyncRow"
import {
  askToApplyToAll,
  changeSharedSettings,
  settingsMismatchesAtom,
  sharedSettingsAtom
} from "./sharedSettings"

function MismatchRow({ names }: { readonly names: ReadonlyArray<string> }) {
  return (
    <MeFlatRow
      icon="exclamationmark.triangle"
      title="设置不一致"
      subtitle={names.join("、")}
      right={
        <RowButton label="应用到全部" accessibilityLabel="将此设置应用到全部电脑" onPress={askToApplyToAll} />
      }
    />
  )
}

function AutoSettleRows({ days, onMerge }: { readonly days: number | null; readonly onMerge: boolean }) {
  const [isChoosing, setIsChoosing] = useState(false)
  return (
    <>
      <MeFlatRow
        icon="archivebox"
        title="合并会话后自动收起"
        right={
          <ThemedSwitch
            accessibilityLabel="合并会话后自动收起"
            value={onMerge}
            onValueChange={(next) => void changeSharedSettings({ sidebarAutoSettleOnMerge: next })}
          />
        }
      />
      <MeFlatRow
        icon="clock"
        title="长时间无活动自动收起"
        value={formatAutoSettleDaysValue(days)}
        showChevron
        onPress={() => setIsChoosing(true)}
      />
      <AutoSettleDaysModal
        visible={isChoosing}
        currentDays={days}
        onClose={() => setIsChoosing(false)}
        onSave={(next) => void changeSharedSettings({ sidebarAutoSettleAfterDays: next })}
      />
    </>
  )
}

/** The settings of conversations, which all computers share, the sync of the phone's own ones, and the archive. */
export function MeConversationSection({ nowMs }: { readonly nowMs: number }) {
  const openPage = useSettingsPages()
  const environmentIds = useWorkspaceState().environments.map(({ environmentId }) => environmentId)
  const settings = useAtomValue(sharedSettingsAtom)
  const differing = useAtomValue(settingsMismatchesAtom).map(({ label }) => label)
  const { snapshots } = useArchivedThreadSnapshots(environmentIds)
  const archived = snapshots
    .flatMap(({ snapshot }) => snapshot.threads)
    .filter(({ archivedAt }) => archivedAt)
  const showsSync = environmentIds.length > 0
  return (
    <>
      <SectionHeading className="mt-8" title="会话" />
      <MeFlatGroup>
        {differing.length > 0 && <MismatchRow names={differing} />}
        {settings !== null && (
          <AutoSettleRows
            days={settings.sidebarAutoSettleAfterDays}
            onMerge={settings.sidebarAutoSettleOnMerge}
          />
        )}
        {showsSync && <QuickSyncRow nowMs={nowMs} />}
        <MeFlatRow
          icon="tray"
          title="已归档会话"
          value={snapshots.length > 0 ? `${archived.length}` : null}
          showChevron
          onPress={() => openPage("SettingsArchive")}
        />
      </MeFlatGroup>
    </>
  )
}
