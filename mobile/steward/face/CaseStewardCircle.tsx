import { useNavigation } from "@react-navigation/native"
import { GLASS_TAB_BAR } from "../../frame/shellLayout"
import { StewardButton } from "./StewardButton"
import { useStewardNews } from "./useStewardNews"

export interface CaseStewardProps {
  /** False while the screen is not seen: then the steward is not asked. */
  readonly active: boolean
  /** The computer that has the case. */
  readonly environmentId: string
  readonly projectId: string
  readonly projectTitle: string
}

/** Leads from a case to its steward, and says how much waits there. */
export function CaseStewardCircle({
  active,
  size = GLASS_TAB_BAR.height,
  ...place
}: CaseStewardProps & { readonly size?: number }) {
  const navigation = useNavigation()
  const { environmentId, projectId } = place
  const news = useStewardNews({ active, environmentId, projectId })
  return (
    <StewardButton
      size={size}
      testID="case-steward"
      news={news}
      onPress={() => navigation.navigate("Steward", place)}
    />
  )
}
