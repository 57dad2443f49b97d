import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useNavigation } from "@react-navigation/native"
import type { ReactNode } from "react"
import { Pressable, ScrollView, View } from "react-native"
import { ConnectionStatusDot } from "../../connection/computers/ConnectionStatusDot"
import { computerPreferences } from "../../connection/computers/computerPreferences"
import type { TabEnvironment } from "../../connection/computers/tabEnvironments"
import { CONNECTIONS_NEW_SCAN_PARAMS } from "../../pairing/pairingRoutes"
import { choose } from "../../persistence/preferences/preferencesState"
import { SymbolView } from "../../theme/icons/SymbolView"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { joinClasses } from "../../theme/joinClasses"
import { chosenState } from "../../theme/pickers/chosenState"
import { AppText } from "../../theme/text/AppText"
import { Segments } from "../../theme/views/Segments"
import type { ComputerTab } from "./computerSelection"

function Chip({
  accessibilityLabel,
  children,
  icon,
  isSelected,
  label,
  onPress
}: {
  readonly accessibilityLabel: string
  readonly icon: SymbolName
  readonly label: string
  readonly isSelected?: boolean
  readonly onPress: () => void
  readonly children?: ReactNode
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      {...(isSelected !== undefined && chosenState(isSelected))}
      onPress={onPress}
      className={joinClasses(
        "min-h-11 max-w-[210px] flex-row items-center gap-2 rounded-full border border-border px-3.5 active:opacity-70",
        isSelected && "border-primary bg-card"
      )}
    >
      <SymbolView name={icon} size={15} tintColorClassName="accent-icon" />
      <AppText numberOfLines={1} className="shrink font-orvel-medium text-sm">
        {label}
      </AppText>
      {children}
    </Pressable>
  )
}

const TABS = [
  { value: "conversation", label: "对话" },
  { value: "cases", label: "案件" }
] as const satisfies ReadonlyArray<{ readonly value: ComputerTab; readonly label: string }>

/** Which computer is looked at, and what of it. Both are remembered. */
export function ComputerSections({
  computers,
  selectedId,
  tab
}: {
  readonly computers: ReadonlyArray<TabEnvironment>
  readonly selectedId: EnvironmentId
  readonly tab: ComputerTab
}) {
  const navigation = useNavigation()
  return (
    <View className="gap-5 px-4 pb-3 pt-1">
      <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerClassName="gap-2">
        {computers.map(({ connectionState, environmentId, label }) => (
          <Chip
            key={environmentId}
            accessibilityLabel={`切换到电脑 ${label}`}
            icon="desktopcomputer"
            label={label}
            isSelected={environmentId === selectedId}
            onPress={() => choose(computerPreferences, { computerRouteEnvironmentId: environmentId })}
          >
            <ConnectionStatusDot
              state={connectionState === "connected" ? "connected" : "available"}
              pulse={false}
              size={7}
            />
          </Chip>
        ))}
        <Chip
          accessibilityLabel="添加电脑"
          icon="plus"
          label="添加电脑"
          onPress={() => navigation.navigate("ConnectionsNew", CONNECTIONS_NEW_SCAN_PARAMS)}
        />
      </ScrollView>
      <Segments
        options={TABS}
        value={tab}
        onChange={(chosen) => choose(computerPreferences, { computerRouteTab: chosen })}
      />
    </View>
  )
}
