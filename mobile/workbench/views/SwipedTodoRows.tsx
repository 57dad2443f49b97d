import { DecidingView } from "../../theme/presses/DecidingView"
import { SwipeArea } from "../../theme/views/swipe/SwipeArea"
import { useSwipe } from "../../theme/views/swipe/swipeContext"
import { SwipeRow } from "../../theme/views/swipe/SwipeRow"
import type { SwipePlan } from "../../theme/views/swipe/swipeRules"
import type { TodoRowsProps } from "../drawnFirst/todoRowsProps"
import { WorkbenchTodoRow, type TodoRowProps } from "../drawnFirst/WorkbenchTodoRow"
import { spokenTitle, type WorkbenchItem } from "../rules/workbenchItems"

/** A to-do that can be ticked with a swipe. It has to be inside a `SwipeArea`. */
export function SwipedTodoRow({ onOpen, ...row }: TodoRowProps) {
  const swipe = useSwipe()
  const { item, onToggle } = row
  const planNow = (): SwipePlan =>
    item.checkable && !item.completed
      ? [
          {
            accessibilityLabel: `办结：${spokenTitle(item)}`,
            icon: "checkmark",
            label: "办结",
            onPress: () => onToggle(item)
          }
        ]
      : []
  const open = (opened: WorkbenchItem) => {
    if (swipe?.close() !== true) onOpen(opened)
  }
  return (
    <SwipeRow id={item.id} planNow={planNow} leaving={null}>
      <DecidingView>
        <WorkbenchTodoRow {...row} onOpen={open} />
      </DecidingView>
    </SwipeRow>
  )
}

/** To-dos that can also be ticked with a swipe. */
export function SwipedTodoRows({ items, onOpen, today, toggle: { onToggle, undoId } }: TodoRowsProps) {
  return (
    <SwipeArea>
      {items.map((item) => (
        <SwipedTodoRow
          key={item.id}
          item={item}
          today={today}
          canUndo={item.id === undoId}
          onToggle={onToggle}
          onOpen={onOpen}
        />
      ))}
    </SwipeArea>
  )
}
