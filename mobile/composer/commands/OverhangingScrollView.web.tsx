export { ScrollView as OverhangingScrollView } from "react-native"
