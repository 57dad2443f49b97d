import type { ComponentRef, Ref } from "react"
import type { LayoutChangeEvent, NativeScrollEvent, NativeSyntheticEvent, ScrollView } from "react-native"
import { onceShown } from "../../platform/screen/onceShown"
import type { PaperBlock } from "../paper/paperBlock"
import { paperBlockText } from "../paper/paperBlockText"
import type { PaperMatch } from "../paper/paperMatches"
import type { Placed } from "../paper/sheet/paperElements"

/** How often the line is looked up while the page moves. Each time, a dozen views are asked for their places. */
const LOOK_UP_MS = 150
/** For so long after a turn, the page may still be on its way to the line. */
const TURN_MS = 500

/** Room above the block with a search hit after the page has scrolled to it. */
const SCROLL_MARGIN = 72
/** A hit that is further down in its block stands so far below this room. The keyboard leaves little of the screen. */
const IN_SIGHT = 100

/** So short a text does not tell a place: "此致" may stand in two, and "第五条" is another clause once one was added before it. */
const SHORT = 10

/** What stands at the top of the screen: a block, and how much of it is above. */
interface Line {
  readonly key: string
  readonly part: number
}

/**
 * The key that a block has after an agent has changed the paper: the nearest text that is still there tells how far it has moved.
 * Undefined if nothing above it has changed.
 */
const keyAfterChange = (
  key: string,
  before: ReadonlyArray<PaperBlock>,
  after: ReadonlyArray<PaperBlock>
): string | undefined => {
  const index = before.findIndex((block) => block.key === key)
  const [were, are] = [before.map(paperBlockText), after.map(paperBlockText)]
  if (were.slice(0, Math.max(0, index)).every((text, at) => text === are[at])) return undefined
  for (const step of [0, 1, -1, 2, -2, 3, -3]) {
    const text = were[index + step] ?? ""
    const at = are.indexOf(text)
    if (text.length > SHORT && at !== -1 && at === are.lastIndexOf(text)) return after[at - step]?.key
  }
  return undefined
}

/**
 * Knows where the blocks of a paper stand, and scrolls to them. It keeps the line that is read at the top of the screen while
 * the page gets another width, as on a phone that is turned. By itself, a page keeps its distance from the beginning, where
 * other words stand by then.
 */
export const createPaperPage = () => {
  const places = new Map<string, Placed>()
  let scroll: ComponentRef<typeof ScrollView> | null = null
  let content: Placed | null = null
  let blocks: ReadonlyArray<PaperBlock> = []
  let line: Line | null = null
  let width = 0
  let moved: NativeScrollEvent | undefined
  let turnsUntil = 0
  let lookingUp: ReturnType<typeof setTimeout> | undefined

  /** How far down the page a block begins, and how high it is. Undefined while it is not drawn. */
  const placeOf = (key: string | undefined) => {
    const place = key === undefined ? undefined : places.get(key)
    if (!place || !content) return undefined
    const { height, top } = place.getBoundingClientRect()
    return { top: top - content.getBoundingClientRect().top, height }
  }
  const scrollTo = (y: number) => scroll?.scrollTo({ y: Math.max(0, y), animated: false })

  const lineAt = (y: number): Line | null => {
    let [from, to] = [0, blocks.length]
    while (from < to) {
      const middle = (from + to) >> 1
      if ((placeOf(blocks[middle]!.key)?.top ?? Infinity) > y) to = middle
      else from = middle + 1
    }
    const key = blocks[from - 1]?.key
    const place = placeOf(key)
    if (key === undefined || place === undefined) return null
    return { key, part: place.height > 0 ? (y - place.top) / place.height : 0 }
  }
  const offsetOfLine = (): number | undefined => {
    const place = placeOf(line?.key)
    return line && place ? place.top + line.part * place.height : undefined
  }
  const showLine = () => {
    const offset = offsetOfLine()
    if (offset !== undefined) scrollTo(offset)
  }
  const lookUp = () => {
    lookingUp = undefined
    // A busy phone may have turned the page already, and tells of it only after this.
    if (!moved || !scroll || Math.abs(scroll.getBoundingClientRect().width - width) > 1) return
    const { contentOffset, contentSize, layoutMeasurement } = moved
    // After a turn, too little may follow the line for it to stand at the top. It is kept for the next turn.
    const offset = Math.min(offsetOfLine() ?? -Infinity, contentSize.height - layoutMeasurement.height)
    if (Math.abs(offset - contentOffset.y) > 1) line = lineAt(contentOffset.y)
  }

  return {
    onPlaced: (key: string, place: Placed | null): void => {
      if (place === null) places.delete(key)
      else places.set(key, place)
    },
    /** An agent may have changed what stands above the line that is being read. The page then stays at that line. */
    onDrawn: (drawn: ReadonlyArray<PaperBlock>): void => {
      const key = line && keyAfterChange(line.key, blocks, drawn)
      blocks = drawn
      if (!line || !key) return
      line = { ...line, key }
      showLine()
      onceShown(showLine)
    },
    /** Scrolls to what a search has found. The returned function ends that. */
    showMatch: ({ blockKey, part, segmentKey }: Omit<PaperMatch, "end" | "start">): (() => void) => {
      const show = () => {
        const block = placeOf(blockKey)
        if (block === undefined) return
        const { height, top } = placeOf(segmentKey) ?? block
        const offset = Math.max(block.top, top + part * height - IN_SIGHT) - SCROLL_MARGIN
        // The reader may turn the phone before the line is looked up.
        line = lineAt(offset)
        scrollTo(offset)
      }
      show()
      // Blocks far away have only a guessed height until they are drawn, so the place is corrected after that.
      return onceShown(show)
    },
    ofContent: { ref: ((view: Placed | null) => void (content = view)) as Ref<never> },
    ofScroll: {
      // Without this, a browser tells only when the page begins to move, and when it has stopped.
      scrollEventThrottle: 16,
      ref: (view: typeof scroll): void => void (scroll = view),
      onLayout: ({ nativeEvent }: LayoutChangeEvent): void => {
        const [before, now] = [width, nativeEvent.layout.width]
        // A browser gives no width to what another screen covers.
        if (now === 0 || now === before) return
        width = now
        if (before === 0) return
        clearTimeout(lookingUp)
        lookingUp = undefined
        turnsUntil = Date.now() + TURN_MS
        showLine()
        // In a browser, blocks far away have only a guessed height until they are drawn.
        onceShown(showLine)
      },
      onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>): void => {
        moved = nativeEvent
        lookingUp ??= setTimeout(lookUp, Math.max(LOOK_UP_MS, turnsUntil - Date.now()))
      }
    }
  }
}
