import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { type ComponentRef, useEffect, useEffectEvent, useRef, useState } from "react"
import type { LayoutChangeEvent, NativeScrollEvent, NativeSyntheticEvent, ScrollView } from "react-native"
import { useAnimatedStyle, useSharedValue } from "react-native-reanimated"
import { moveThread } from "../actions/moveThread"
import {
  type ArrangementRow,
  arrangementVersion,
  type DropTarget,
  dropTargetAt,
  scrollSpeed
} from "./arrangementRows"

/** The full speed of the scrolling, in points per millisecond. */
const SCROLL_SPEED = 0.5
const LONGEST_FRAME_MS = 32

/** Rows so far beyond the edges are drawn too. */
const AHEAD = 400

export type ThreadRow = ArrangementRow & { readonly thread: ScopedThreadShell }

interface Drag {
  readonly row: ThreadRow
  /** The `arrangementVersion` of the rows when the drag began. */
  readonly version: string
  readonly target: DropTarget | null
}

const sameTarget = (a: DropTarget | null, b: DropTarget | null) =>
  a?.section === b?.section && a?.targetId === b?.targetId && a?.placement === b?.placement

interface RowDragOptions extends Pick<Parameters<typeof dropTargetAt>[0], "planners" | "rows"> {
  readonly canSettle: (thread: ScopedThreadShell) => boolean
}

/** Follows the finger that drags a row, scrolls the list near its edges, and moves the conversation on the drop. */
export const useRowDrag = ({ canSettle, planners, rows }: RowDragOptions) => {
  const list = useRef<ComponentRef<typeof ScrollView>>(null)
  const [height, setHeight] = useState(0)
  const [scrolled, setScrolled] = useState(0)
  const [drag, setDrag] = useState<Drag | null>(null)
  const [travel, setTravel] = useState(0)
  const [startY, setStartY] = useState(0)
  const cardTop = useSharedValue(0)
  const card = useAnimatedStyle(() => ({ transform: [{ translateY: cardTop.value }] }))

  // A change of the order by a computer ends the drag: other rows are under the finger now.
  const version = arrangementVersion(rows)
  const shown = drag?.version === version ? drag : null
  const contentHeight = (rows.at(-1)?.offset ?? 0) + (rows.at(-1)?.height ?? 0)

  const follow = (row: ThreadRow, from: number, way: number, offset: number) => {
    const y = from + way
    cardTop.set(Math.min(Math.max(y - row.height / 2, 0), Math.max(height - row.height, 0)))
    const target =
      y < 0 || y > height
        ? null
        : dropTargetAt({
            rows,
            position: Math.max(y + offset, 0),
            id: row.key,
            source: row.section,
            canSettle: canSettle(row.thread),
            planners
          })
    setDrag((last) =>
      last?.row === row && sameTarget(last.target, target) ? last : { row, version, target }
    )
  }

  const scrollOn = useEffectEvent((elapsed: number) => {
    if (shown === null) return
    const speed = scrollSpeed(startY + travel, height) * SCROLL_SPEED
    const next = Math.min(Math.max(scrolled + speed * elapsed, 0), Math.max(contentHeight - height, 0))
    if (next === scrolled) return
    list.current?.scrollTo({ y: next, animated: false })
    setScrolled(next)
    follow(shown.row, startY, travel, next)
  })
  const isDragging = shown !== null
  useEffect(() => {
    if (!isDragging) return
    let last = performance.now()
    const onFrame = (now: number) => {
      scrollOn(Math.min(now - last, LONGEST_FRAME_MS))
      last = now
      frame = requestAnimationFrame(onFrame)
    }
    let frame = requestAnimationFrame(onFrame)
    return () => cancelAnimationFrame(frame)
  }, [isDragging])

  return {
    /** The row under the finger, and where it would go. Null while none is dragged. */
    drag: shown,
    /** The style of the card that is drawn in place of the row. */
    card,
    contentHeight,
    visibleRows: rows.filter(
      ({ height: own, key, offset }) =>
        key === shown?.row.key || (offset + own > scrolled - AHEAD && offset < scrolled + height + AHEAD)
    ),
    onLayout: ({ nativeEvent }: LayoutChangeEvent) => setHeight(nativeEvent.layout.height),
    scrollView: {
      ref: list,
      scrollEnabled: !isDragging,
      scrollEventThrottle: 16,
      onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
        setScrolled(nativeEvent.contentOffset.y)
    },
    begin: (row: ThreadRow) => {
      const from = row.offset + row.height / 2 - scrolled
      setStartY(from)
      setTravel(0)
      follow(row, from, 0, scrolled)
    },
    move: (way: number) => {
      if (shown === null) return
      setTravel(way)
      follow(shown.row, startY, way, scrolled)
    },
    end: async (isDropped: boolean) => {
      // The row stays where it was let go of until the list shows it there.
      if (isDropped && shown?.target) await moveThread(shown.row.thread, shown.target)
      setDrag(null)
    }
  }
}
