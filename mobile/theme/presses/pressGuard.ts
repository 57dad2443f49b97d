import { onceShown } from "../../platform/screen/onceShown"

// Keeps a press from doing something that the user has not seen coming. It is judged when a finger comes down. Presses by key or
// screen reader always count, because they name what they press.
//
// The second of two taps in one place counts only if it presses what the first one has pressed, and not what that has brought.
//
// When a card is decided and disappears, the next one moves up under the finger, and a new row of a list moves those below it. For a
// moment, they take no press: this depends on where everything stood before.

/** Nobody sees something new, and presses it, in less time. No double tap takes longer either: systems give 300 ms. */
const UNSEEN_MS = 350

/** The slowest phone shows the result of a tap within this time. So no place ignores presses for longer. */
const SLOWEST_MS = 5000

/** The greatest distance between the two taps of a double tap. */
const SAME_PLACE = 44

/** A view that has moved by less is still under the finger. */
const LEAST_MOVE = 8

/**
 * The icon or the text in a button is at most this high: 24 points, which phones round up to whole pixels. It may change with
 * each press, and so may disappear or move while the button stays.
 */
const WITHIN_BUTTON = 25

/** How far a new line of text moves the views below it. */
const A_LINE = 30

type Box = Pick<DOMRect, "left" | "top" | "width" | "height">

/** An element as both phones and browsers have it. */
export interface Standing {
  readonly parentElement: unknown
  readonly getBoundingClientRect: () => Box
}

interface Point {
  readonly x: number
  readonly y: number
}

/** The views around one point, from the inside out, each with its place. */
type Line = ReadonlyMap<Standing, Box>

/** A finger that comes down. */
export interface Finger extends Point {
  readonly target: unknown
}

/** What the screen was like a moment ago. */
interface Before {
  until: number
  readonly boxes: ReadonlyMap<Standing, Box>
  /** The places of the views that have disappeared. */
  readonly left: Array<Box>
  /** True if a button that has moved by no more than a line, and is still under the finger, takes presses. */
  readonly isLenient: boolean
  /** True if the user has just pressed a button for this change, such as one that opens another page. */
  isAnswer: boolean
}

/** The latest tap that counted, and what it pressed. */
interface Tap extends Finger {
  readonly at: number
  readonly line: Line
  isDown: boolean
  /** When the screen showed the result of the tap. Infinity while that is being drawn. */
  shownAt: number
  /** True once the button does something else, though it has stayed. */
  hasChanged: boolean
}

let screen: Standing | null = null
/** All views in which a press decides something, such as cards. */
const standing = new Map<Standing, { since: number; readonly isUnasked: boolean }>()
let changes: ReadonlyArray<Before> = []
/** Where everything stood before the change that is under way. Views that disappear together share it. */
let picture: Before | null = null
let last: Tap | null = null

const now = () => performance.now()

const isInside = ({ height, left, top, width }: Box, { x, y }: Point) =>
  x >= left && x <= left + width && y >= top && y <= top + height

const isNear = (a: Point, b: Point, distance = SAME_PLACE) => Math.hypot(a.x - b.x, a.y - b.y) < distance

/** When a view disappears that was hidden or scrolled out of sight, nothing moves under the finger. */
const isInView = (box: Box): boolean => {
  if (screen === null || box.height === 0) return false
  const { height, top } = screen.getBoundingClientRect()
  return box.top < top + height && box.top + box.height > top
}

/** Whether a change that happens now is the result of the latest tap. The phone has not shown that result yet. */
export const comesOfTap = (): boolean => last?.shownAt === Infinity && !last.hasChanged

const remember = (boxes: ReadonlyMap<Standing, Box>, isLenient = false, movingMs = 0): Before => {
  const before: Before = { until: Infinity, boxes, left: [], isLenient, isAnswer: comesOfTap() }
  onceShown(() => (before.until = now() + movingMs + UNSEEN_MS))
  changes = [...changes.filter((each) => each.until > now()), before]
  return before
}

/** The places of those views that are in sight. */
const placesOf = (views: ReadonlyArray<Standing>): ReadonlyMap<Standing, Box> =>
  new Map(
    views.map((each) => [each, each.getBoundingClientRect()] as const).filter(([, { height }]) => height > 0)
  )

const leave = (element: Standing) => {
  const box = element.getBoundingClientRect()
  if (isInView(box)) {
    if (picture === null) {
      picture = remember(placesOf([...standing.keys()]))
      queueMicrotask(() => (picture = null))
    }
    picture.left.push(box)
  }
  standing.delete(element)
}

/**
 * To be called before views on the screen move, because a computer adds a row to a list, or because a row closes up within
 * `movingMs`. Call the returned function if the change is news, even if a tap has just led back to this page.
 */
export const catchMoves = (movingMs?: number): (() => void) => {
  const before = remember(placesOf([...standing.keys()]), true, movingMs)
  return () => void (before.isAnswer = false)
}

/**
 * To be called when a window closes. A question may have come behind it. When the message field now gives way to the question, its
 * options move.
 */
export const catchMovesBehind = (): void =>
  void remember(placesOf([...standing].flatMap(([each, { isUnasked }]) => (isUnasked ? each : []))))

/** Registers a view in which a press decides something. Call the returned function when it goes, before anything has moved. */
export const standsHere = (element: Standing, isUnasked: boolean): (() => void) => {
  const stand = { since: Infinity, isUnasked }
  onceShown(() => (stand.since = now()))
  standing.set(element, stand)
  return () => leave(element)
}

let stopWaiting = () => {}

/**
 * To be called when something opens or arrives, perhaps long after the tap that caused it: only now does the phone draw the
 * result of that tap.
 */
export const awaitPicture = (): void => {
  const tap = last
  if (tap === null) return
  tap.shownAt = Infinity
  stopWaiting()
  stopWaiting = onceShown(() => (tap.shownAt = now()))
}

/**
 * To be called when a finger leaves the screen at `from`. If it has moved by `leastSwipe` or more, it has swiped: the next tap is
 * meant for the buttons that this has uncovered. What a long press has opened was there before the finger left.
 */
export const liftFinger = (from: Point, leastSwipe = SAME_PLACE): void => {
  if (last?.isDown !== true) return
  last.isDown = false
  if (!isNear(last, from, leastSwipe)) last = null
  else if (last.shownAt === last.at) awaitPicture()
}

/** To be called when a button changes its meaning, but stays. What goes, moves or is covered needs no such call. */
export const catchSecondTap = (): void => {
  if (last !== null) last.hasChanged = true
  awaitPicture()
}

/** Buttons that lead back. Two quick taps lead back twice, if another such button comes under the finger. */
const waysBack = new WeakSet<Standing>()

/** To be given to a button that leads back, as its `ref`. */
export const wayBack = (button: Standing | null): void => void (button && waysBack.add(button))

export const isWayBack = (button: Standing): boolean => waysBack.has(button)

/**
 * To be called whenever something is typed: the user has then seen the result of her last tap. Right after a tap, it may be the
 * input method that types, because of that tap.
 */
export const noteTyping = (): void => {
  if (last !== null && now() - last.at > UNSEEN_MS) last = null
}

/** The view under a finger and all views around it, each with its place. */
const lineOf = (target: unknown): Line => {
  const line = new Map<Standing, Box>()
  for (let each = target as Standing | null | undefined; each; each = each.parentElement as Standing | null)
    line.set(each, each.getBoundingClientRect())
  return line
}

const buttonIn = (line: Line): Standing | undefined =>
  [...line].find(([, { height, width }]) => Math.min(height, width) > WITHIN_BUTTON)?.[0]

/** Whether what the first tap has pressed is still there to be pressed: neither gone, nor moved, nor covered. */
const isStillThere = ({ hasChanged, line, x, y }: Tap, second: Line): boolean => {
  const leadsBack = (each: Line) => [...each.keys()].some(isWayBack)
  if (leadsBack(line) && leadsBack(second)) return true
  if (hasChanged) return false
  const [button, next] = [buttonIn(line), buttonIn(second)]
  if (button === undefined || button === next) return true
  const { height, left, top, width } = button.getBoundingClientRect()
  const before = line.get(button)!
  const isGone = height === 0 && width === 0
  if (isGone || Math.hypot(left - before.left, top - before.top) > LEAST_MOVE) return false
  for (const [view, box] of second) {
    const around = line.get(view)
    // If something has opened beside the button, the view around both has another size.
    if (around) return Math.hypot(box.width - around.width, box.height - around.height) <= LEAST_MOVE
    if (isInside(box, { x, y })) return false
  }
  return true
}

/**
 * Whether a finger that came down at the time `at` can have meant what is under it. To be called once for each finger. A busy app
 * calls it late: it may draw a whole page between two taps.
 */
export const isMeant = (finger: Finger, at = now()): boolean => {
  const first = last !== null && at - last.at < SLOWEST_MS && isNear(last, finger) ? last : null
  const line = lineOf(finger.target)
  if (first !== null && at - first.shownAt < UNSEEN_MS && !isStillThere(first, line)) return false
  last = { ...finger, line, at, isDown: true, shownAt: at, hasChanged: false }
  const element = [...line.keys()].find((each) => standing.has(each))
  const { isUnasked = false, since = 0 } = (element && standing.get(element)) ?? {}
  const isNew = isUnasked || (first !== null && since > first.at)
  if (isNew && at - since < UNSEEN_MS) return false
  return !changes.some(({ boxes, isAnswer, isLenient, left, until }) => {
    if (until <= at) return false
    const box = element && boxes.get(element)
    if (box) {
      const way = element.getBoundingClientRect().top - box.top
      if (Math.abs(way) <= LEAST_MOVE) return false
      // The button has moved with the view. Was it under the finger before, too, or was another button of the same card?
      const button = line.get(buttonIn(line)!)!
      return !(isLenient && Math.abs(way) <= A_LINE && isInside(button, { x: finger.x, y: finger.y + way }))
    }
    // The user has opened this page herself, and a quick hand knows where to press on it.
    if (isAnswer) return false
    // A view that has come with the news takes no press where another view was before.
    const before = element && isLenient ? [...left, ...boxes.values()] : left
    return (first !== null || element !== undefined) && before.some((each) => isInside(each, finger))
  })
}

/** To be called when the latest finger turns out to have pressed nothing. */
export const forgetTap = (): void => void (last = null)

/** To be called when the user scrolls: she has then seen what is there now. */
export const forgetBefore = (): void => {
  changes = []
  last = null
}

/** Tells which view stands around all that can be pressed, until the returned function is called. */
export const guardScreen = (element: Standing): (() => void) => {
  screen = element
  return () => void (screen = null)
}
