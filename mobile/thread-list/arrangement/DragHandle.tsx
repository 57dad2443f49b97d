import { View } from "react-native"
import { GestureDetector, usePanGesture } from "react-native-gesture-handler"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import type { ThreadMove } from "../order/threadMoves"
import type { RowMove } from "./rowMoves"

interface DragHandleProps {
  readonly title: string
  /** The row's place in its section, from 1. */
  readonly place: number
  readonly caseTitle: string
  readonly disabled: boolean
  readonly moves: ReadonlyArray<RowMove>
  readonly onMove: (move: ThreadMove) => void
  readonly onDragStart: () => void
  /** Called with the distance that the finger has moved since `onDragStart`. */
  readonly onDrag: (travel: number) => void
  readonly onDragEnd: (isDropped: boolean) => void
}

const KEY_ACTIONS: Readonly<Record<string, string>> = { ArrowUp: "decrement", ArrowDown: "increment" }

export function DragHandle(props: DragHandleProps) {
  const { caseTitle, disabled, moves, onDrag, onDragEnd, onDragStart, onMove, place, title } = props
  const act = (action: string | undefined) => {
    const chosen = moves.find(({ name }) => name === action)
    if (chosen && !disabled) onMove(chosen.move)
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
        accessibilityActions={disabled ? [] : moves.map(({ label, name }) => ({ label, name }))}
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
