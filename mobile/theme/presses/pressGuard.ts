// A press decides only what the finger meant. Once something has gone on which it decides, nobody has seen yet what moved:
// for a moment, that takes no press. This is judged when a finger comes down, by where everything stood before. Keys and
// screen readers are never asked: they name what they press.

/** Longer than anybody takes for the second of two taps, and shorter than anybody reads a card. */
const UNSEEN_MS = 600

/** No double tap takes longer: systems give 300 ms. */
const DOUBLE_TAP_MS = 350

/** How far from each other the two taps of a double tap come down. */
const SAME_PLACE = 44

/** What has moved by less is still under the finger. */
const LEAST_MOVE = 8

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
  /** Where something stood that is gone. */
  readonly left: Array<Box>
  /** How soon after the tap before a finger comes down there that did not mean what is there now. */
  readonly secondTapMs: number
}

let screen: Standing | null = null
/** All on which something is decided. */
const standing = new Map<Standing, { readonly since: number; readonly isUnasked: boolean }>()
let changes: ReadonlyArray<Before> = []
/** Taken before anything of one change is gone: what goes together needs one picture. */
let picture: Before | null = null
let last: (Finger & { readonly at: number }) | null = null

const now = () => performance.now()

const isInside = ({ height, left, top, width }: Box, { x, y }: Finger) =>
  x >= left && x <= left + width && y >= top && y <= top + height

const isNear = (a: Finger, b: Finger) => Math.hypot(a.x - b.x, a.y - b.y) < SAME_PLACE

/** What is scrolled or hidden away takes nobody's place when it goes. */
const isInView = (box: Box): boolean => {
  if (screen === null || box.height === 0) return false
  const { height, top } = screen.getBoundingClientRect()
  return box.top < top + height && box.top + box.height > top
}

const remember = (boxes: ReadonlyMap<Standing, Box>, secondTapMs = UNSEEN_MS): Before => {
  const before = { until: now() + UNSEEN_MS, boxes, left: [], secondTapMs }
  changes = [...changes.filter(({ until }) => until > now()), before]
  return before
}

const leave = (element: Standing) => {
  const box = element.getBoundingClientRect()
  if (isInView(box)) {
    if (picture === null) {
      const boxes = Array.from(standing.keys(), (each) => [each, each.getBoundingClientRect()] as const)
      picture = remember(new Map(boxes.filter(([, { height }]) => height > 0)))
      queueMicrotask(() => (picture = null))
    }
    picture.left.push(box)
  }
  standing.delete(element)
}

/** Here a press decides something. The result is to be called when it goes, and while all still stands as before. */
export const standsHere = (element: Standing, isUnasked: boolean): (() => void) => {
  standing.set(element, { since: now(), isUnasked })
  return () => leave(element)
}

const catchTapWithin = (ms: number) => {
  if (last === null) return
  const size = { width: 2 * SAME_PLACE, height: 2 * SAME_PLACE }
  remember(new Map(), ms).left.push({ left: last.x - SAME_PLACE, top: last.y - SAME_PLACE, ...size })
}

/** To be called when a button changes its meaning: a second tap is not meant for what is there now. */
export const catchSecondTap = (): void => catchTapWithin(UNSEEN_MS)

/**
 * The same for a window that closes. Whoever fills in a form knows what it covered, and goes on there at once: only what
 * decides something takes as long as anything unread.
 */
export const catchTapOnWindow = (): void => catchTapWithin(DOUBLE_TAP_MS)

const decidingAt = (target: unknown): Standing | null => {
  for (let each = target as Standing | null | undefined; each; each = each.parentElement as Standing | null) {
    if (standing.has(each)) return each
  }
  return null
}

/** Whether a finger that comes down here can have meant what is there. To be asked once for each. */
export const isMeant = (finger: Finger): boolean => {
  const at = now()
  const first = last !== null && at - last.at < UNSEEN_MS && isNear(last, finger) ? last : null
  last = { ...finger, at }
  const element = decidingAt(finger.target)
  const { isUnasked = false, since = 0 } = (element && standing.get(element)) ?? {}
  if ((isUnasked && at - since < UNSEEN_MS) || (first !== null && since > first.at)) return false
  return !changes.some(({ boxes, left, secondTapMs, until }) => {
    if (until <= at) return false
    const box = element && boxes.get(element)
    if (box) return Math.abs(element!.getBoundingClientRect().top - box.top) > LEAST_MOVE
    const isSecondTap = first !== null && at - first.at < secondTapMs
    return (isSecondTap || element !== null) && left.some((each) => isInside(each, finger))
  })
}

/** Who has moved the screen since has seen what is there. */
export const forgetBefore = (): void => void (changes = [])

/** Around all that can be pressed. */
export const guardScreen = (element: Standing): (() => void) => {
  screen = element
  return () => void (screen = null)
}
