import type { AccessibilityActionInfo } from "react-native"
import { View } from "react-native"
import { GestureDetector, usePanGesture } from "react-native-gesture-handler"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"

interface DragHandleProps {
  readonly title: string
  /** In its section, from 1. */
  readonly place: number
  readonly caseTitle: string
  readonly disabled: boolean
  /** The moves that a drag can make, offered to screen readers. */
  readonly actions: ReadonlyArray<AccessibilityActionInfo>
  readonly onAction: (name: string) => void
  readonly onDragStart: () => void
  /** How far the finger has gone since. */
  readonly onDrag: (travel: number) => void
  readonly onDragEnd: (isDropped: boolean) => void
}

const KEY_ACTIONS: Readonly<Record<string, string>> = { ArrowUp: "decrement", ArrowDown: "increment" }

export function DragHandle(props: DragHandleProps) {
  const { actions, caseTitle, disabled, onAction, onDrag, onDragEnd, onDragStart, place, title } = props
  const act = (action: string | undefined) => {
    if (action !== undefined && !disabled && actions.some(({ name }) => name === action)) onAction(action)
  }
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
        tabIndex={0}
        accessibilityRole="adjustable"
        accessibilityLabel={`调整${title}顺序`}
        accessibilityHint="向上或向下移动可在本分组内调整顺序，其他操作可在分组之间移动。"
        aria-valuenow={place}
        aria-valuetext={`第 ${place} 个，${caseTitle}`}
        aria-disabled={disabled}
        accessibilityActions={disabled ? [] : actions}
        onAccessibilityAction={({ nativeEvent }) => act(nativeEvent.actionName)}
        onKeyDown={(event) => {
          const action = KEY_ACTIONS[event.nativeEvent.key]
          // Otherwise the arrow keys would also scroll the list.
          if (action !== undefined) event.preventDefault()
          act(action)
        }}
        className={joinClasses("h-12 w-12 items-center justify-center", disabled && "opacity-30")}
      >
        <SymbolView name="line.3.horizontal" size={22} tintColorClassName="accent-icon" />
      </View>
    </GestureDetector>
  )
}
