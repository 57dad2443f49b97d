import { type NavigationProp, type ParamListBase, useNavigation } from "@react-navigation/native"
import { showAlert } from "../../platform/screen/alerts"
import { toolByKey, type ToolKey, toolRefusal } from "../toolCatalogue"

const ROUTES: { readonly [Key in ToolKey]?: string } = {
  image: "ImageProcessing",
  "contract-review": "ContractReview",
  "import-wechat": "ContractReview",
  calculator: "Calculator"
}

/** Opens a tool, or says why it does not open here. */
export const useOpenTool = () => {
  const navigation = useNavigation<NavigationProp<ParamListBase>>()
  return (key: ToolKey) => {
    const tool = toolByKey(key)
    const refusal = tool === undefined ? null : toolRefusal(tool)
    const route = ROUTES[key]
    if (refusal !== null) showAlert(refusal.title, refusal.message)
    else if (route !== undefined) navigation.navigate(route)
  }
}
