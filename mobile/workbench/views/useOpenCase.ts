import { useNavigation } from "@react-navigation/native"
import type { WorkbenchItem } from "../rules/workbenchItems"

export const useOpenCase = () => {
  const navigation = useNavigation()
  return ({ target }: WorkbenchItem) => {
    if (target !== null) navigation.navigate("CaseThreads", target)
  }
}
