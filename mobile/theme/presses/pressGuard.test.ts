import { afterAll, beforeAll, beforeEach, expect, it, vi } from "vitest"
import {
  awaitPicture,
  catchMoves,
  catchMovesBehind,
  catchSecondTap,
  forgetBefore,
  guardScreen,
  isMeant,
  liftFinger,
  noteTyping,
  standsHere,
  wayBack
} from "./pressGuard"

/** A view at this height of the screen, within another one. */
const viewAt = (top: number, height: number, parentElement: object | null = null) => {
  const box = { left: 0, width: 300, top, height }
  return { box, parentElement, getBoundingClientRect: () => ({ ...box }) }
}

/** A column of things on a screen that is 600 high: what follows one that goes moves up. */
const column = (...heights: ReadonlyArray<number>) => {
  const things = heights.map((height) => ({ height, parentElement: null }))
  let scrolled = 0
  const shown = things.map((thing) => {
    const topOf = () =>
      things.slice(0, things.indexOf(thing)).reduce((sum, { height }) => sum + height, -scrolled)
    const element = {
      parentElement: null,
      getBoundingClientRect: () => ({ left: 0, width: 300, top: topOf(), height: thing.height })
    }
    const leave = standsHere(element, false)
    /** Takes the thing away. React reports this while everything is still in its old place. */
    const go = () => {
      leave()
      things.splice(things.indexOf(thing), 1)
    }
    const press = () => isMeant({ x: 150, y: topOf() + thing.height / 2, target: element })
    return { element, go, press }
  })
  return { shown, scroll: (by: number) => void (scrolled += by) }
}

let frameMs = 16
/** Lets what has changed come onto the screen, which takes two frames. */
const see = () => void vi.advanceTimersByTime(2 * frameMs)

beforeAll(() => {
  vi.useFakeTimers()
  vi.stubGlobal("requestAnimationFrame", (draw: () => void) => setTimeout(draw, frameMs))
  vi.stubGlobal("cancelAnimationFrame", clearTimeout)
  const window = { left: 0, top: 0, width: 300, height: 600 }
  guardScreen({ parentElement: null, getBoundingClientRect: () => window })
})
beforeEach(() => void vi.advanceTimersByTime(5000))
afterAll(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it("takes presses on what has moved, for as long as nobody can have seen it, and on nothing else", () => {
  const [above, decided, next, far] = column(100, 200, 100, 100).shown
  expect(decided!.press()).toBe(true)
  // The computer may take its time to answer, so the card disappears late.
  vi.advanceTimersByTime(3000)
  decided!.go()
  expect([above!.press(), next!.press(), far!.press()]).toEqual([true, false, false])
  see()
  vi.advanceTimersByTime(349)
  expect(next!.press()).toBe(false)
  vi.advanceTimersByTime(1)
  expect(next!.press()).toBe(true)
})

it("takes presses on a row that has just come between others, and on those that it has moved", () => {
  const list = viewAt(0, 600)
  const [above, below, arrived] = [viewAt(100, 100, list), viewAt(200, 100, list), viewAt(200, 100, list)]
  const leave = [above, below].map((row) => standsHere(row, false))
  const taken = () =>
    [above, below, arrived].map((row) => !isMeant({ x: 150, y: row.box.top + 50, target: row }))
  // News that move nothing hold up nobody, not even at the edge of a button that reaches out of its row.
  catchMoves()
  expect(isMeant({ x: -5, y: 150, target: above })).toBe(true)
  vi.advanceTimersByTime(5000)
  // A line of text above them moves all a little.
  catchMoves()
  for (const { box } of [above, below]) box.top += 25
  expect(taken().slice(0, 2)).toEqual([false, false])
  // The lower edge of an option is now where the next one of the same card was.
  const option = viewAt(145, 44, above)
  expect([160, 185].map((y) => isMeant({ x: 150, y, target: option }))).toEqual([true, false])
  vi.advanceTimersByTime(5000)
  // A message below a card moves it up by less than its height: its button is now where the lawyer was choosing something.
  catchMoves()
  above.box.top -= 45
  expect(isMeant({ x: 150, y: 150, target: above })).toBe(false)
  above.box.top += 45
  vi.advanceTimersByTime(5000)
  catchMoves()
  below.box.top = 325
  leave.push(standsHere(arrived, false))
  expect(taken()).toEqual([false, true, true])
  see()
  vi.advanceTimersByTime(350)
  expect(taken()).toEqual([false, false, false])
  for (const each of leave) each()
})

it("takes the second of two taps, unless that presses what the first one has pressed", () => {
  const root = viewAt(0, 600)
  const page = viewAt(0, 600, root)
  const above = { x: 150, y: 140 }
  const below = { x: 150, y: 150 }
  /** Presses one button, and after so many milliseconds, during which `change` happens, taps again. */
  const tapAgain = (
    change: (pressed: ReturnType<typeof viewAt>) => ReturnType<typeof viewAt> | void,
    { afterMs = 200, at = above, heldMs = 0, pressed = viewAt(100, 44, page) } = {}
  ) => {
    vi.advanceTimersByTime(5000)
    expect(isMeant({ ...above, target: pressed })).toBe(true)
    vi.advanceTimersByTime(heldMs)
    liftFinger(above)
    const target = change(pressed) ?? pressed
    see()
    vi.advanceTimersByTime(afterMs)
    return isMeant({ ...at, target })
  }
  const leave = ({ box }: ReturnType<typeof viewAt>) =>
    void Object.assign(box, { top: 0, width: 0, height: 0 })
  const replace = (pressed: ReturnType<typeof viewAt>) => {
    leave(pressed)
    return viewAt(100, 44, page)
  }
  const move = ({ box }: ReturnType<typeof viewAt>) => {
    box.top += 44
    return viewAt(100, 44, page)
  }
  const cover = () => viewAt(100, 44, viewAt(0, 600, root))
  const neighbour = () => viewAt(144, 44, page)
  const openBeside = () => {
    page.box.height += 44
    return neighbour()
  }
  const nextTo = [() => {}, neighbour, openBeside].map((change) => tapAgain(change, { at: below }))
  expect(nextTo).toEqual([true, true, false])
  expect([replace, move, cover, catchSecondTap].map((change) => tapAgain(change))).toEqual(
    Array(4).fill(false)
  )
  expect([replace, move, cover, catchSecondTap].map((change) => tapAgain(change, { afterMs: 400 }))).toEqual(
    Array(4).fill(true)
  )
  // Some users hold their finger longer on the glass.
  expect(tapAgain(replace, { heldMs: 400 })).toBe(false)
  // A user who has typed since the tap has seen what has changed, and may send it at once.
  const type = () => {
    vi.advanceTimersByTime(400)
    noteTyping()
    catchSecondTap()
  }
  expect(tapAgain(type)).toBe(true)
  // An ignored tap does not make the place ignore taps for longer.
  expect(tapAgain(replace)).toBe(false)
  liftFinger(above)
  vi.advanceTimersByTime(200)
  expect(isMeant({ ...above, target: viewAt(100, 44, page) })).toBe(true)
  // The icon in a button may be another one after each press.
  const button = viewAt(100, 44, page)
  const iconOf = () => viewAt(112, 20, button)
  const changeIcon = (icon: ReturnType<typeof viewAt>) => {
    leave(icon)
    return iconOf()
  }
  expect(tapAgain(changeIcon, { pressed: iconOf() })).toBe(true)
  // After a swipe, the next tap at the same place is meant for what the swipe has uncovered.
  expect(isMeant({ ...above, target: button })).toBe(true)
  liftFinger({ ...above, x: above.x - 90 })
  see()
  vi.advanceTimersByTime(200)
  button.box.left -= 90
  expect(isMeant({ ...above, target: viewAt(100, 44, page) })).toBe(true)
  // What a long press has opened was there before the finger left.
  awaitPicture()
  vi.advanceTimersByTime(200)
  liftFinger(above)
  vi.advanceTimersByTime(200)
  expect(isMeant({ ...above, target: cover() })).toBe(true)
  // Two taps on the way back lead back twice, and do not press what else there is in the end.
  const goBack = (pressed: ReturnType<typeof viewAt>) => {
    wayBack(pressed)
    return replace(pressed)
  }
  const goBackTo = (pressed: ReturnType<typeof viewAt>) => {
    const next = goBack(pressed)
    wayBack(next)
    return next
  }
  expect([tapAgain(goBackTo), tapAgain(goBack)]).toEqual([true, false])

  // A slow phone takes a second to draw a page. The user taps again because nothing has happened yet.
  frameMs = 500
  expect([tapAgain(cover), tapAgain(cover, { afterMs: 400 })]).toEqual([false, true])
  // The code of a page may take its time as well.
  const openLate = () => {
    vi.advanceTimersByTime(3000)
    awaitPicture()
    return cover()
  }
  expect(tapAgain(openLate)).toBe(false)
  frameMs = 16
  // A busy browser hears late of a tap that came at once.
  const firstAt = performance.now() + 5000
  vi.advanceTimersByTime(5000)
  isMeant({ ...above, target: page })
  liftFinger(above)
  vi.advanceTimersByTime(1500)
  expect(isMeant({ ...above, target: cover() }, firstAt + 120)).toBe(false)
})

it("hears a quick hand at another place of what it has opened, but not on a request, of which nobody knew", async () => {
  const turnPage = async (turn: () => void) => {
    const goAway = standsHere(viewAt(0, 300), false)
    vi.advanceTimersByTime(5000)
    turn()
    goAway()
    const [card, request] = [viewAt(0, 150), viewAt(150, 150)]
    const leave = [standsHere(card, false), standsHere(request, true)]
    see()
    const heard = [card, request].map((target) => isMeant({ x: 150, y: target.box.top + 75, target }))
    for (const each of leave) each()
    await Promise.resolve()
    return heard
  }
  const pressTab = () => {
    const finger = { x: 150, y: 520 }
    isMeant({ ...finger, target: viewAt(500, 44) })
    liftFinger(finger)
  }
  expect(await turnPage(pressTab)).toEqual([true, false])
  // When a tap leads back to a page with news, no card there takes a press at once.
  const comeBack = () => {
    pressTab()
    catchMoves()()
  }
  expect(await turnPage(comeBack)).toEqual([false, false])
  // A page that changes by itself is news.
  expect(await turnPage(() => {})).toEqual([false, false])
})

it("takes presses on a question that came behind a window and moves when that closes, and on nothing in its way", () => {
  const question = viewAt(100, 200)
  const leave = [standsHere(question, true)]
  vi.advanceTimersByTime(5000)
  catchMovesBehind()
  question.box.top += 60
  expect(isMeant({ x: 150, y: 200, target: question })).toBe(false)
  // A request on a screen that is covered takes no press on what lies over it.
  const card = viewAt(100, 200)
  leave.push(standsHere(card, false))
  vi.advanceTimersByTime(5000)
  catchMovesBehind()
  expect(isMeant({ x: 150, y: 200, target: card })).toBe(true)
  for (const each of leave) each()
})

it("holds nobody up who has scrolled", () => {
  const { scroll, shown } = column(100, 100, 300, 300, 300)
  const [first, second, third, , last] = shown
  second!.go()
  scroll(50)
  forgetBefore()
  expect(third!.press()).toBe(true)
  // Lists no longer draw rows that are far away.
  last!.go()
  scroll(50)
  expect(first!.press()).toBe(true)
})

it("gives time to read what comes in unasked", () => {
  const element = viewAt(300, 200)
  const leave = standsHere(element, true)
  const press = () => isMeant({ x: 150, y: 400, target: element })
  expect(press()).toBe(false)
  see()
  vi.advanceTimersByTime(350)
  expect(press()).toBe(true)
  leave()
})
