import { View } from "react-native"
import Animated, { useAnimatedStyle } from "react-native-reanimated"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { Button } from "../../theme/views/Button"
import { useWorkspaceContentWidth } from "./contentWidth"

/** Stands beside the list until something in it is chosen. */
export function WorkspaceEmptyDetail({ onStartNewTask }: { readonly onStartNewTask?: () => void }) {
  const isOnPanel = useAppearancePreferences().materialYouStyleLayoutActive
  const width = useWorkspaceContentWidth()
  // The text stays in the middle while the list comes and goes.
  const frame = useAnimatedStyle(() => (width === null ? {} : { width: width.get() }))
  return (
    <Animated.View
      className={joinClasses("flex-1 items-center justify-center px-10", !isOnPanel && "bg-screen")}
      style={frame}
    >
      <View className="w-full max-w-[360px] items-center gap-3">
        <SymbolView name="sidebar.left" size={34} tintColorClassName="accent-icon-subtle" />
        <AppText accessibilityRole="header" aria-level={1} className="text-center font-orvel-bold text-xl">
          选择一个会话
        </AppText>
        <AppText className="text-center text-base text-foreground-muted">
          从侧栏选择会话，或开始新任务。
        </AppText>
        {onStartNewTask && <Button className="mt-2" label="新建任务" onPress={onStartNewTask} />}
      </View>
    </Animated.View>
  )
}
