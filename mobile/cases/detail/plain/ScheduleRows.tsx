import { RowText } from "../../../theme/text/AppText"
import { Card } from "../../../theme/views/Card"
import { ListNote } from "../../../theme/views/ListNote"
import { SwipeArea } from "../../../theme/views/swipe/SwipeArea"
import type { TodoRowsProps } from "../../../workbench/drawnFirst/todoRowsProps"
import { WorkbenchDayEventRow } from "../../../workbench/drawnFirst/WorkbenchDayEventRow"
import { startLabel, type WorkbenchItem } from "../../../workbench/rules/workbenchItems"
import { SwipedTodoRow } from "../../../workbench/views/SwipedTodoRows"

const noteOf = (item: WorkbenchItem): string =>
  [item.tag, item.severalDays?.label, startLabel(item), item.location].filter(Boolean).join(" · ")

export interface ScheduleProps extends TodoRowsProps {
  /** Stands in place of a word that there is nothing. Null once the computer has told of its dates. */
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
      {items.map((item) =>
        item.showCheckbox ? (
          <SwipedTodoRow
            key={item.id}
            item={item}
            today={today}
            canUndo={item.id === undoId}
            onToggle={onToggle}
            onOpen={onOpen}
            note={<RowText className="text-xs text-foreground-muted">{noteOf(item)}</RowText>}
          />
        ) : (
          <WorkbenchDayEventRow key={item.id} item={item} today={today} onOpen={onOpen} />
        )
      )}
    </SwipeArea>
  )
}
