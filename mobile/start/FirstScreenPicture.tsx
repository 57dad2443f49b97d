import { useState } from "react"
import { SafeAreaInsetsContext } from "react-native-safe-area-context"
import { insetsAtStart } from "../platform/screen/safeArea"
import { Look } from "../theme/appearance/Look"
import { localDateKey } from "../theme/time/calendarDate"
import { NOTHING_TICKED } from "../workbench/rules/toDo"
import { collectWorkbenchItems, type WorkbenchSource } from "../workbench/rules/workbenchItems"
import { TodoRow } from "../workbench/drawnFirst/TodoRow"
import type { TodoRowsProps } from "../workbench/drawnFirst/todoRowsProps"
import { useWorkbenchDay } from "../workbench/drawnFirst/useWorkbenchDay"
import { paneTitleOf, WorkbenchPage } from "../workbench/drawnFirst/WorkbenchPage"
import { type FirstPicture, pressOnPicture } from "./firstPicture"
import { FirstScreenFrame, useFirstRail } from "./FirstScreenFrame"

const nothing = () => {}
const NO_TOGGLE = { ...NOTHING_TICKED, onToggle: nothing }

/**
 * Whether a computer can be reached is only known in a moment. Until then its to-dos look as if they could be ticked.
 */
const asIfConnected = (source: FirstPicture["sources"][number]): WorkbenchSource => ({
  ...source,
  online: true,
  offlineWriteSupported: false,
  toBeMade: new Set(),
  fetchedAt: null
})

function Rows({ items, onOpen, today }: TodoRowsProps) {
  return items.map((item) => (
    <TodoRow key={item.id} item={item} today={today} canUndo={false} onToggle={nothing} onOpen={onOpen} />
  ))
}

function Page({
  isWide,
  now,
  picture
}: {
  readonly isWide: boolean
  readonly now: number
  readonly picture: FirstPicture
}) {
  const day = useWorkbenchDay(now)
  return (
    <WorkbenchPage
      items={collectWorkbenchItems(picture.sources.map(asIfConnected), day.today)}
      moreToDo={picture.moreToDo}
      day={day}
      isWide={isWide}
      isAllKnown
      absence={null}
      age={null}
      toggle={NO_TOGGLE}
      onOpenCase={pressOnPicture}
      onOpenAll={nothing}
      onShowPlace={nothing}
      Rows={Rows}
    />
  )
}

/** The first screen as it was, made of the same views. It stands until the app itself has drawn. */
export function FirstScreenPicture({ picture }: { readonly picture: FirstPicture }) {
  const rail = useFirstRail()
  const [now] = useState(Date.now)
  const today = localDateKey(new Date(now))
  return (
    <SafeAreaInsetsContext value={insetsAtStart}>
      <Look {...picture.look} isReady save={nothing}>
        <FirstScreenFrame initial={picture.initial} rail={rail} paneTitle={paneTitleOf(today, today)}>
          <Page isWide={rail !== null} now={now} picture={picture} />
        </FirstScreenFrame>
      </Look>
    </SafeAreaInsetsContext>
  )
}
