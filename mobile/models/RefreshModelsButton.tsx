import { ActivityIndicator, Pressable } from "react-native"
import { tick } from "../platform/screen/tick"
import { SymbolView } from "../theme/icons/SymbolView"

/** Stands in the header of a sheet of models. */
export function RefreshModelsButton({
  isRefreshing,
  onPress
}: {
  readonly isRefreshing: boolean
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="刷新模型列表"
      aria-busy={isRefreshing}
      disabled={isRefreshing}
      hitSlop={2}
      onPress={() => {
        tick()
        onPress()
      }}
      className="h-10 w-10 items-center justify-center rounded-full active:bg-subtle"
    >
      {isRefreshing ? (
        <ActivityIndicator size="small" colorClassName="accent-icon-muted" />
      ) : (
        <SymbolView name="arrow.clockwise" size={18} tintColorClassName="accent-icon" />
      )}
    </Pressable>
  )
}
