import { onceShown } from "../../platform/screen/onceShown"

// Keeps a press from deciding something that the user has not read. When a card is decided and disappears, the next one moves up
// under the finger, and a new row of a list moves those below it: for a moment, they take no press. This is judged when a finger
// comes down, by where everything stood before. Presses by key or screen reader always count, because they name what they press.

/** Longer than anybody takes for the second of two taps, and shorter than anybody reads a card. */
const UNSEEN_MS = 600

/** No double tap takes longer: systems give 300 ms. */
const DOUBLE_TAP_MS = 350

/** How far from each other the two taps of a double tap come down. */
const SAME_PLACE = 44

/** What has moved by less is still under the finger. */
const LEAST_MOVE = 8

/** How far a new line of text moves what is below it. After a longer way, another button of the same card may be under the finger. */
const A_LINE = 30

type Box = Pick<DOMRect, "left" | "top" | "width" | "height">

/** An element as both phones and browsers have it. */
export interface Standing {
  readonly parentElement: unknown
  readonly getBoundingClientRect: () => Box
}

/** A finger that comes down. */
export interface Finger {
  readonly x: number
  readonly y: number
  readonly target: unknown
}

/** What the screen was like a moment ago. */
interface Before {
  readonly until: number
  readonly boxes: ReadonlyMap<Standing, Box>
  /** The places of the views that have disappeared. */
  readonly left: Array<Box>
  /** A tap in such a place is ignored if it comes this soon after another one there. */
  readonly secondTapMs: number
  /** What has moved by a line, and is still under the finger, takes presses. */
  readonly isLenient: boolean
  /** Only the place of a tap is protected, until the user has gone on at another place. */
  readonly isOfTap: boolean
}

let screen: Standing | null = null
/** All views in which a press decides something, such as cards. */
const standing = new Map<Standing, { readonly since: number; readonly isUnasked: boolean }>()
let changes: ReadonlyArray<Before> = []
/** Where everything stood before the change that is under way. Views that disappear together share it. */
let picture: Before | null = null
let last: (Finger & { readonly at: number }) | null = null

const now = () => performance.now()

const isInside = ({ height, left, top, width }: Box, { x, y }: Finger) =>
  x >= left && x <= left + width && y >= top && y <= top + height

const isNear = (a: Finger, b: Finger) => Math.hypot(a.x - b.x, a.y - b.y) < SAME_PLACE

/** When a view disappears that was hidden or scrolled out of sight, nothing moves under the finger. */
const isInView = (box: Box): boolean => {
  if (screen === null || box.height === 0) return false
  const { height, top } = screen.getBoundingClientRect()
  return box.top < top + height && box.top + box.height > top
}

const remember = (
  boxes: ReadonlyMap<Standing, Box>,
  { isLenient = false, isOfTap = false, secondTapMs = UNSEEN_MS, until = now() + UNSEEN_MS } = {}
): Before => {
  const before = { until, boxes, left: [], secondTapMs, isLenient, isOfTap }
  changes = [...changes.filter((each) => each.until > now()), before]
  return before
}

/** Where the views stand that are in sight. */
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

/** To be called before something is drawn that comes unasked and may move what stands here, such as a new row of a list. */
export const catchMoves = (): void => void remember(placesOf([...standing.keys()]), { isLenient: true })

/** Registers a view in which a press decides something. Call the returned function when it goes, before anything has moved. */
export const standsHere = (element: Standing, isUnasked: boolean): (() => void) => {
  standing.set(element, { since: now(), isUnasked })
  return () => leave(element)
}

const catchTapWithin = (secondTapMs: number, until = now() + UNSEEN_MS) => {
  if (last === null) return
  const size = { width: 2 * SAME_PLACE, height: 2 * SAME_PLACE }
  const place = { left: last.x - SAME_PLACE, top: last.y - SAME_PLACE, ...size }
  remember(new Map(), { secondTapMs, until, isOfTap: true }).left.push(place)
}

/**
 * For what has opened. If a slow phone takes a second for it, the user taps again because nothing has happened yet. So the time
 * begins anew now, and once more when all is on the screen, unless she has gone on at another place.
 */
const sinceSeen = (catchTap: () => void) => {
  const opener = last
  const begin = () => {
    if (last === null || opener === null || !isNear(last, opener)) return
    last = { ...last, at: now() }
    catchTap()
  }
  begin()
  onceShown(begin)
}

/** To be called when a button changes its meaning, or when a list has opened: a second tap is not meant for what is there now. */
export const catchSecondTap = (): void => sinceSeen(() => catchTapWithin(UNSEEN_MS))

/**
 * The same for a window that closes, for a shorter time: a user who fills in a form knows what the window covered, and goes on
 * there at once. Only views that decide something are protected for as long as after any other change.
 */
export const catchTapOnWindow = (): void => {
  catchTapWithin(DOUBLE_TAP_MS)
  // A question may have come behind the window. When the message field now gives way to it, its options move.
  remember(placesOf([...standing].flatMap(([each, { isUnasked }]) => (isUnasked ? each : []))))
}

/** The same for a window that opens. */
export const catchTapOnOpening = (): void => sinceSeen(catchTapOnWindow)

/**
 * To be called when a tap beside a menu closes it. The user could read all the time what is there, so even a view that decides
 * something takes her next tap, unless it is the second of a double tap.
 */
export const catchTapBesideMenu = (): void => catchTapWithin(DOUBLE_TAP_MS, (last?.at ?? 0) + DOUBLE_TAP_MS)

const decidingAt = (target: unknown): Standing | null => {
  for (let each = target as Standing | null | undefined; each; each = each.parentElement as Standing | null) {
    if (standing.has(each)) return each
  }
  return null
}

/**
 * Whether a finger that came down here at that time can have meant what is there. To be asked once for each. A busy app asks
 * late: it may draw a whole page between two taps.
 */
export const isMeant = (finger: Finger, at = now()): boolean => {
  const first = last !== null && at - last.at < UNSEEN_MS && isNear(last, finger) ? last : null
  const hasGoneOn = last !== null && !isNear(last, finger)
  last = { ...finger, at }
  const element = decidingAt(finger.target)
  const { isUnasked = false, since = 0 } = (element && standing.get(element)) ?? {}
  if ((isUnasked && at - since < UNSEEN_MS) || (first !== null && since > first.at)) return false
  return !changes.some(({ boxes, isLenient, isOfTap, left, secondTapMs, until }) => {
    if (until <= at || (isOfTap && hasGoneOn)) return false
    const box = element && boxes.get(element)
    if (box) {
      const way = Math.abs(element!.getBoundingClientRect().top - box.top)
      return way > LEAST_MOVE && !(isLenient && way <= A_LINE && isInside(box, finger))
    }
    // What came with the news stands where something else was.
    const before = element !== null && isLenient ? [...left, ...boxes.values()] : left
    const isSecondTap = first !== null && at - first.at < secondTapMs
    return (isSecondTap || element !== null) && before.some((each) => isInside(each, finger))
  })
}

/** To be called when the user scrolls: she has then seen what is there now. */
export const forgetBefore = (): void => void (changes = [])

/** Tells which view stands around all that can be pressed, until the returned function is called. */
export const guardScreen = (element: Standing): (() => void) => {
  screen = element
  return () => void (screen = null)
}
