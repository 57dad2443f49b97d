/**
 * A scroll view that also scrolls where it reaches beyond its parent. There Android gives touches to the view below, but
 * gesture-handler finds the touched view by itself.
 */
export { ScrollView as OverhangingScrollView } from "react-native-gesture-handler"
