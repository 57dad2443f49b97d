import type { NativeStackNavigationOptions } from "@react-navigation/native-stack"
import { CompactBrandTitle } from "./CompactBrandTitle"

/** The title does not grow with the phone's text size, because a header keeps its height. */
const renderCompactBrandTitle = () => <CompactBrandTitle allowFontScaling={false} />

/** Options for a stack whose headers the system draws. */
export const getCompactBrandHeaderOptions = (
  headerTitleStyle?: NativeStackNavigationOptions["headerTitleStyle"]
) =>
  ({
    title: "会话",
    headerTitle: renderCompactBrandTitle,
    headerTitleStyle
  }) satisfies NativeStackNavigationOptions
