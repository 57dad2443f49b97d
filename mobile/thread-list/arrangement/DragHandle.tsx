import type { AccessibilityActionInfo } from "react-native"
import { View } from "react-native"
import { GestureDetector, usePanGesture } from "react-native-gesture-handler"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"

export interface DragHandleProps {
  readonly title: string
  readonly disabled: boolean
  /** Every move that a drag can make, for who cannot drag. */
  readonly actions: ReadonlyArray<AccessibilityActionInfo>
  readonly onAction: (name: string) => void
  readonly onDragStart: () => void
  /** How far the finger has gone since. */
  readonly onDrag: (travel: number) => void
  readonly onDragEnd: (isDropped: boolean) => void
}

export function DragHandle(props: DragHandleProps) {
  const { actions, disabled, onAction, onDrag, onDragEnd, onDragStart, title } = props
  const drag = usePanGesture({
    enabled: !disabled,
    minDistance: 0,
    shouldCancelWhenOutside: false,
    runOnJS: true,
    onActivate: onDragStart,
    onUpdate: ({ translationY }) => onDrag(translationY),
    onDeactivate: ({ canceled }) => onDragEnd(!canceled)
  })
  return (
    <GestureDetector gesture={drag} touchAction="none">
      <View
        accessible
        accessibilityRole="adjustable"
        accessibilityLabel={`调整${title}顺序`}
        accessibilityHint="向上或向下移动可在本分组内调整顺序，其他操作可在分组之间移动。"
        aria-disabled={disabled}
        accessibilityActions={disabled ? [] : actions}
        onAccessibilityAction={({ nativeEvent }) => !disabled && onAction(nativeEvent.actionName)}
        className={joinClasses("h-12 w-12 items-center justify-center", disabled && "opacity-30")}
      >
        <SymbolView name="line.3.horizontal" size={22} tintColorClassName="accent-icon" />
      </View>
    </GestureDetector>
  )
}
