import { useNavigation } from "@react-navigation/native"
import type { CaseStewardProps } from "../../frame/caseSteward"
import { GLASS_TAB_BAR } from "../../frame/shellLayout"
import { StewardButton } from "./StewardButton"
import { useStewardNews } from "./useStewardNews"

/** Leads from a case to its steward, and says how much waits there. */
export function CaseStewardCircle({ active, ...place }: CaseStewardProps) {
  const navigation = useNavigation()
  const { environmentId, projectId } = place
  const news = useStewardNews({ active, environmentId, projectId })
  return (
    <StewardButton
      size={GLASS_TAB_BAR.height}
      testID="case-steward"
      news={news}
      onPress={() => navigation.navigate("Steward", place)}
    />
  )
}
