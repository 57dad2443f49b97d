import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useNavigation } from "@react-navigation/native"
import { ScrollView, View } from "react-native"
import { ComputerChip } from "../../connection/computers/ComputerChip"
import { computerPreferences } from "../../connection/computers/computerPreferences"
import { CONNECTIONS_NEW_SCAN_PARAMS } from "../../connection/computers/pairingRoutes"
import type { TabEnvironment } from "../../connection/computers/tabEnvironments"
import { choose } from "../../persistence/preferences/preferencesState"
import { SegmentedChoice } from "../../theme/views/SegmentedChoice"
import type { ComputerTab } from "./computerSelection"

const TABS = [
  { value: "conversation", label: "对话" },
  { value: "cases", label: "案件" }
] as const satisfies ReadonlyArray<{ readonly value: ComputerTab; readonly label: string }>

/** Lets the user choose a computer, and whether to see its conversations or its cases. Both choices are remembered. */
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
        {computers.map((computer) => (
          <ComputerChip
            key={computer.environmentId}
            action="切换到电脑"
            computer={computer}
            isSelected={computer.environmentId === selectedId}
            onPress={() =>
              choose(computerPreferences, { computerRouteEnvironmentId: computer.environmentId })
            }
          />
        ))}
        <ComputerChip onPress={() => navigation.navigate("ConnectionsNew", CONNECTIONS_NEW_SCAN_PARAMS)} />
      </ScrollView>
      <SegmentedChoice
        options={TABS}
        value={tab}
        onChange={(chosen) => choose(computerPreferences, { computerRouteTab: chosen })}
      />
    </View>
  )
}
