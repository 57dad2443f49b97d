/**
 * Scrolls also where it hangs out of the view that it stands in. There Android gives touches to what lies below;
 * gesture-handler looks for itself what a finger is on.
 */
export { ScrollView as OverhangingScrollView } from "react-native-gesture-handler"
