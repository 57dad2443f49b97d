import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { SymbolView } from "../../theme/icons/SymbolView"

/** A list with the button that begins a task over its foot. */
export function AndroidHomeFabLayout({
  children,
  onStartNewTask
}: {
  readonly children: ReactNode
  readonly onStartNewTask: () => void
}) {
  const { bottom } = useSafeAreaInsets()
  return (
    <View className="flex-1">
      {children}
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="新建任务"
        onPress={onStartNewTask}
        className="absolute right-5 h-14 w-14 items-center justify-center rounded-full bg-primary shadow-md active:opacity-70"
        style={{ bottom: Math.max(bottom, 16) + 16 }}
      >
        <SymbolView name="square.and.pencil" size={22} tintColorClassName="accent-primary-foreground" />
      </Pressable>
    </View>
  )
}
