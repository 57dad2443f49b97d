import type { NativeStackNavigationOptions } from "@react-navigation/native-stack"
import { CompactBrandTitle } from "./CompactBrandTitle"

/** A header keeps its height, however large the letters are that the phone is set to. */
const renderCompactBrandTitle = () => <CompactBrandTitle allowFontScaling={false} />

/** For a stack with headers of the system. */
export const getCompactBrandHeaderOptions = (
  headerTitleStyle?: NativeStackNavigationOptions["headerTitleStyle"]
) =>
  ({
    title: "会话",
    headerTitle: renderCompactBrandTitle,
    headerTitleStyle
  }) satisfies NativeStackNavigationOptions
