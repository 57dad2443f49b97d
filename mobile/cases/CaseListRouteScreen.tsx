import { useIsFocused } from "@react-navigation/native"
import { Screen } from "../theme/views/Screen"
import { CaseList } from "./CaseList"

export default function CaseListRouteScreen() {
  return (
    <Screen>
      <CaseList isLookedAt={useIsFocused()} />
    </Screen>
  )
}
