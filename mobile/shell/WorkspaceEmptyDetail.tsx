import { View } from "react-native"
import { SymbolView } from "../theme/icons/SymbolView"
import { AppText } from "../theme/text/AppText"
import { Button } from "../theme/views/Button"

/** Stands beside a list from which nothing was chosen yet. */
export function WorkspaceEmptyDetail({ onStartNewTask }: { readonly onStartNewTask?: () => void }) {
  return (
    <View className="flex-1 items-center justify-center bg-screen px-10">
      <View className="w-full max-w-[360px] items-center gap-3">
        <SymbolView name="sidebar.left" size={34} tintColorClassName="accent-icon-subtle" />
        <AppText accessibilityRole="header" className="text-center font-orvel-bold text-xl">
          选择一个会话
        </AppText>
        <AppText className="text-center text-base text-foreground-muted">
          {onStartNewTask ? "从侧栏选择会话，或开始新任务。" : "从侧栏选择会话。"}
        </AppText>
        {onStartNewTask && <Button label="新建任务" onPress={onStartNewTask} />}
      </View>
    </View>
  )
}
