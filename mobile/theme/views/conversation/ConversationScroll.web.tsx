import {
  memo,
  type ReactElement,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState
} from "react"
import { rowsOnce } from "../rowsOnce"
import { type ConversationScrollProps, type ReadingPlace, USUAL_HEIGHT } from "./conversationScrollProps"
import { firstInView, type HeldPlace, holdPlace } from "./holdPlace.web"
import { type WayToEnd, wayToEnd } from "./wayToEnd.web"
import { whenShown } from "./whenShown.web"

/** The height that is drawn at first, and what comes at a time above it: so that each frame stays short. */
const FIRST_HEIGHT = 1200
const MORE_HEIGHT = 480
/** Height that is kept ready above what is seen. */
const READY_ABOVE = 1500
/** At least this many rows are drawn, whatever their height, because a screen reader goes from row to row without scrolling. */
const LEAST_ROWS = 30
/** Back at the end, only this many rows stay drawn. */
const MOST_ROWS_AT_END = 200

interface RowProps {
  readonly item: unknown
  readonly renderItem: (item: any) => ReactElement
}

const Row = memo(function Row({ item, renderItem }: RowProps) {
  return renderItem(item)
})

/**
 * What people and agents say, read from its end. The browser itself keeps the place: a scroller whose direction is
 * "column-reverse" counts from its end, so it opens there and stays there while anything in it grows. Away from the end,
 * scroll anchoring holds what is read.
 */
export function ConversationScroll<Item>(props: ConversationScrollProps<Item>) {
  const { beginsAtTop = false, bottomInset, header, keyOf, onFollowChange, place, ref, renderItem } = props
  // If two rows had one key, the wrong one would be taken for the first that is drawn.
  const items = rowsOnce(props.items, keyOf)
  const rowsIn = (height: number) => Math.ceil(height / (props.usualHeight ?? USUAL_HEIGHT))
  const scroller = useRef<HTMLDivElement>(null)
  const rows = useRef<HTMLDivElement>(null)
  const way = useRef<WayToEnd>(null)
  const heldPlace = useRef<HeldPlace>(null)
  const followsEnd = useRef(true)
  const held = useRef<{ readonly row: Element; readonly top: number } | null>(null)
  /** The first row that is drawn, and the number of rows from there on, in case that row itself disappears. */
  const from = (index: number) => {
    const start = Math.max(0, index)
    return { key: keyOf(items[start]!), count: items.length - start, isWhole: start === 0 }
  }
  const [wantedPlace, setWantedPlace] = useState(place?.initial ?? null)
  // The first row that is drawn. Rows before it follow later.
  const [drawn, setDrawn] = useState(() => {
    const read = wantedPlace === null ? -1 : items.findIndex((item) => keyOf(item) === wantedPlace.key)
    return from((read < 0 ? items.length : read) - rowsIn(FIRST_HEIGHT))
  })
  const found = items.findLastIndex((item) => keyOf(item) === drawn.key)
  const first = found < 0 ? Math.max(0, items.length - drawn.count) : found
  // Earlier rows take the header's place at once: while nothing stood there, what is read would move up.
  if (drawn.isWhole && first > 0) setDrawn(from(first - rowsIn(MORE_HEIGHT)))

  useImperativeHandle(ref, () => ({
    scrollToEnd: ({ animated }) => {
      const list = scroller.current
      if (animated) way.current?.glide()
      // The press that scrolls to the end may also be the one that shows the list.
      else if (list)
        whenShown(list, () => {
          heldPlace.current?.letGo()
          list.scrollTo({ top: 0 })
        })
    },
    scrollTo: (wanted) => {
      const index = items.findIndex((item) => keyOf(item) === wanted.key)
      if (index < 0) return
      setDrawn(from(Math.min(first, index - rowsIn(FIRST_HEIGHT))))
      setWantedPlace({ ...wanted })
    },
    scrollBy: (distance) => scroller.current?.scrollBy({ top: distance, behavior: "smooth" }),
    keepInPlace: (key, change) => {
      const row = rows.current!.children[items.findIndex((item) => keyOf(item) === key) - first]
      held.current = row ? { row, top: row.getBoundingClientRect().top } : null
      change()
    }
  }))
  useLayoutEffect(() => {
    if (held.current === null) return
    const { row, top } = held.current
    held.current = null
    scroller.current!.scrollTop += row.getBoundingClientRect().top - top
  })

  const goToPlace = useEffectEvent(({ distance, key }: ReadingPlace) => {
    const row = rows.current!.children[items.findIndex((item) => keyOf(item) === key) - first]
    if (!row) return
    heldPlace.current?.letGo()
    const { top } = scroller.current!.getBoundingClientRect()
    scroller.current!.scrollTop += row.getBoundingClientRect().top - top - distance
  })
  useLayoutEffect(
    () => (wantedPlace ? whenShown(scroller.current!, () => goToPlace(wantedPlace)) : undefined),
    [wantedPlace]
  )

  /** Draws a few more rows above, unless this height is ready there and at least `leastRows` rows are drawn. */
  const drawAhead = (height: number, leastRows = 0) => {
    const { clientHeight, scrollHeight, scrollTop } = scroller.current!
    const isReady = scrollHeight - clientHeight + scrollTop >= height && items.length - first >= leastRows
    if (first > 0 && !isReady) setDrawn(from(first - rowsIn(MORE_HEIGHT)))
  }
  // The screen is full before it is painted, and the rest follows. A covered list has no height: it would draw all its rows.
  useLayoutEffect(() => whenShown(scroller.current!, () => drawAhead(1)))
  useEffect(() => whenShown(scroller.current!, () => drawAhead(READY_ABOVE, LEAST_ROWS)))
  useLayoutEffect(() => {
    const open = holdPlace(scroller.current!, rows.current!)
    heldPlace.current = open
    return open.close
  }, [])
  useLayoutEffect(() => {
    const open = wayToEnd(scroller.current!)
    way.current = open
    return open.close
  }, [])

  const readingPlace = () => {
    const { top } = scroller.current!.getBoundingClientRect()
    const { children } = rows.current!
    const index = firstInView(children, top)
    const [item, row] = [items[first + index], children[index]]
    return item && row ? { key: keyOf(item), distance: row.getBoundingClientRect().top - top } : null
  }
  const onScroll = () => {
    drawAhead(READY_ABOVE)
    const isAtEnd = scroller.current!.scrollTop > -2
    place?.remember(isAtEnd ? null : readingPlace())
    if (isAtEnd === followsEnd.current) return
    followsEnd.current = isAtEnd
    onFollowChange(isAtEnd)
    // Back at the end, rows far above are not drawn any more.
    if (isAtEnd && items.length - first > MOST_ROWS_AT_END)
      setDrawn(from(items.length - rowsIn(FIRST_HEIGHT)))
  }

  return (
    <div
      ref={scroller}
      // Focusable, so that the keyboard can scroll it.
      tabIndex={0}
      onScroll={onScroll}
      style={{
        display: "flex",
        flexDirection: "column-reverse",
        flex: 1,
        minHeight: 0,
        overflowY: "auto",
        overscrollBehavior: "contain",
        // A control that gets the keyboard's focus scrolls out from under what floats over the conversation.
        scrollPaddingBottom: bottomInset,
        scrollbarWidth: "none"
      }}
    >
      {/* The elements around the rows must not change their padding or height while the user reads, because that
          switches scroll anchoring off for a frame. So everything that changes stands beside the rows. */}
      <div style={{ flexShrink: 0, paddingTop: 12, minHeight: beginsAtTop ? "100%" : 0 }}>
        {/* Earlier rows come in below the header, so the browser must hold its place by a row and not by the header. */}
        {first === 0 && <div style={{ overflowAnchor: "none" }}>{header}</div>}
        <div ref={rows}>
          {items.slice(first).map((item) => (
            <Row key={keyOf(item)} item={item} renderItem={renderItem} />
          ))}
        </div>
        <div style={{ height: bottomInset }} />
      </div>
    </div>
  )
}
