import { NOTHING_TICKED } from "../rules/toDo"
import { collectWorkbenchItems, type WorkbenchSource } from "../rules/workbenchItems"
import type { WorkbenchPicture } from "../rules/workbenchPicture"
import type { TodoRowsProps } from "./todoRowsProps"
import { useWorkbenchDay } from "./useWorkbenchDay"
import { WorkbenchPage, type WorkbenchPageProps } from "./WorkbenchPage"
import { WorkbenchTodoRow } from "./WorkbenchTodoRow"

const nothing = () => {}
const NO_TOGGLE = { ...NOTHING_TICKED, onToggle: nothing }

/**
 * Whether a computer can be reached is only known in a moment. Until then its to-dos look as if they could be ticked.
 */
const asIfConnected = (source: WorkbenchPicture["sources"][number]): WorkbenchSource => ({
  ...source,
  online: true,
  offlineWriteSupported: false,
  toBeMade: []
})

function Rows({ items, onOpen, today }: TodoRowsProps) {
  return items.map((item) => (
    <WorkbenchTodoRow
      key={item.id}
      item={item}
      today={today}
      canUndo={false}
      onToggle={nothing}
      onOpen={onOpen}
    />
  ))
}

/** Draws the workbench from the data that was saved when it was last shown. */
export function PicturedWorkbench({
  isWide,
  now,
  onOpenCase,
  picture
}: Pick<WorkbenchPageProps, "isWide" | "onOpenCase"> & {
  readonly now: number
  readonly picture: WorkbenchPicture
}) {
  const day = useWorkbenchDay(now)
  return (
    <WorkbenchPage
      items={collectWorkbenchItems(picture.sources.map(asIfConnected), day.today)}
      moreToDo={picture.moreToDo}
      day={day}
      isWide={isWide}
      isAllKnown={picture.isAllKnown ?? true}
      absence={null}
      age={null}
      toggle={NO_TOGGLE}
      onOpenCase={onOpenCase}
      onOpenAll={nothing}
      onShowPlace={nothing}
      Rows={Rows}
    />
  )
}
