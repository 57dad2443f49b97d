import { useNavigation } from "@react-navigation/native"
import { Pressable } from "react-native"
import { useWorkspaceState } from "../connection/computers/environments"
import { CONNECTIONS_NEW_SCAN_PARAMS } from "../connection/computers/pairingRoutes"
import { SymbolView } from "../theme/icons/SymbolView"
import { AppText } from "../theme/text/AppText"
import { Card } from "../theme/views/Card"
import { Screen } from "../theme/views/Screen"
import { NoComputers } from "./NoComputers"
import { PairedComputers } from "./PairedComputers"

/** The paired computers as a screen of their own, outside the settings. */
export default function ConnectionsRouteScreen() {
  const navigation = useNavigation()
  const { environments, state } = useWorkspaceState()
  const addComputer = () => navigation.navigate("ConnectionsNew", CONNECTIONS_NEW_SCAN_PARAMS)
  return (
    <Screen title="电脑" actions={[{ icon: "plus", accessibilityLabel: "添加电脑", onPress: addComputer }]}>
      <PairedComputers />
      {environments.length === 0 && !state.isLoadingConnections && <NoComputers onAdd={addComputer} />}
      <Card>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="添加电脑"
          onPress={addComputer}
          className="min-h-14 flex-row items-center gap-3 px-4 active:bg-subtle"
        >
          <SymbolView name="plus" size={18} tintColorClassName="accent-icon" />
          <AppText className="font-orvel-bold text-base">添加电脑</AppText>
        </Pressable>
      </Card>
    </Screen>
  )
}
