import { useNavigation } from "@react-navigation/native"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { useGreetingName, useInitial } from "../../frame/MainTabTopBar"
import { railComputerStatus } from "../../frame/railComputerStatus"
import { openSettings } from "../../theme/views/openSettings"
import { RailUser } from "./LeftRail"

/** The user's name and the state of the computers. Leads to the settings. */
export function PersonalRow({ compact }: { readonly compact: boolean }) {
  const navigation = useNavigation()
  return (
    <RailUser
      compact={compact}
      initial={useInitial()}
      name={useGreetingName()}
      status={railComputerStatus(useTabEnvironments())}
      onPress={() => openSettings(navigation)}
    />
  )
}
