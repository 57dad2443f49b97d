import { useNavigation } from "@react-navigation/native"
import { Pressable } from "react-native"
import { useArchivedThreadSnapshots } from "../../connection/archivedThreadSnapshots"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { AppText } from "../../theme/text/AppText"
import { openSettings } from "../../theme/views/openSettings"

/** A link below the list of all conversations. */
export function FootLink({
  count = 0,
  icon,
  label,
  onPress
}: {
  readonly count?: number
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
      {count > 0 && <AppText className="text-sm tabular-nums text-foreground-muted">{count}</AppText>}
      <SymbolView name="chevron.right" size={14} tintColorClassName="accent-chevron" />
    </Pressable>
  )
}

/** Leads to the conversations that no list shows. */
export function ArchiveLink({ onLeave }: { readonly onLeave?: () => void }) {
  const navigation = useNavigation()
  const { environments } = useTabEnvironments()
  const { snapshots } = useArchivedThreadSnapshots(environments.map(({ environmentId }) => environmentId))
  const archived = snapshots.flatMap(({ snapshot }) =>
    snapshot.threads.filter(({ archivedAt }) => archivedAt)
  )
  const isWhole = snapshots.length === environments.length
  return (
    <FootLink
      icon="tray"
      label="已归档会话"
      count={isWhole ? archived.length : 0}
      onPress={() => {
        onLeave?.()
        openSettings(navigation, { screen: "SettingsContent", params: { screen: "SettingsArchive" } })
      }}
    />
  )
}
