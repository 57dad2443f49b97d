import { RowText } from "../../../theme/text/AppText"
import { Card } from "../../../theme/views/Card"
import { ListNote } from "../../../theme/views/ListNote"
import { SwipeArea } from "../../../theme/views/swipe/SwipeArea"
import type { TodoRowsProps } from "../../../workbench/drawnFirst/todoRowsProps"
import { startLabel, type WorkbenchItem } from "../../../workbench/rules/workbenchItems"
import { SwipedTodoRow } from "../../../workbench/views/SwipedTodoRows"

/** What is known of a date or to-do, except its case: this is the page of the case. */
const noteOf = (item: WorkbenchItem): string => {
  const known = item.subtitle.replace(item.caseName ?? "", "").split(" · ")
  // `known` also has the days of a longer event. The set drops them.
  const parts = new Set([item.tag, item.severalDays?.label, startLabel(item), ...known])
  return [...parts].filter(Boolean).join(" · ")
}

export interface ScheduleProps extends TodoRowsProps {
  /** Why the case's dates are not known, shown in place of `emptyText`. Null once the computer has sent them. */
  readonly whyNoDates: string | null
}

/** Dates and to-dos of one case, which need not say whose they are. */
export function ScheduleRows({
  emptyText,
  items,
  onOpen,
  today,
  toggle: { onToggle, undoId },
  whyNoDates
}: ScheduleProps & { readonly emptyText: string }) {
  if (items.length === 0) {
    return (
      <Card>
        <ListNote text={whyNoDates ?? emptyText} />
      </Card>
    )
  }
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
          note={<RowText className="text-xs text-foreground-muted">{noteOf(item)}</RowText>}
        />
      ))}
    </SwipeArea>
  )
}
