import { afterAll, beforeAll, beforeEach, expect, it, vi } from "vitest"
import {
  catchMoves,
  catchSecondTap,
  catchTapOnOpening,
  catchTapBesideMenu,
  catchTapOnWindow,
  forgetBefore,
  guardScreen,
  isMeant,
  standsHere
} from "./pressGuard"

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
    /** React tells of it while all is still in its place. */
    const go = () => {
      leave()
      things.splice(things.indexOf(thing), 1)
    }
    const press = () => isMeant({ x: 150, y: topOf() + thing.height / 2, target: { parentElement: element } })
    return { element, go, press }
  })
  return { shown, scroll: (by: number) => void (scrolled += by) }
}

let frameMs = 16

beforeAll(() => {
  vi.useFakeTimers()
  vi.stubGlobal("requestAnimationFrame", (draw: () => void) => setTimeout(draw, frameMs))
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
  // The answer may take its time.
  vi.advanceTimersByTime(3000)
  decided!.go()
  expect([above!.press(), next!.press(), far!.press()]).toEqual([true, false, false])
  vi.advanceTimersByTime(599)
  expect(next!.press()).toBe(false)
  vi.advanceTimersByTime(1)
  expect(next!.press()).toBe(true)
})

it("takes presses on a row that has just come between others, and on those that it has moved", () => {
  const rowAt = (top: number) => {
    const box = { left: 0, width: 300, top, height: 100 }
    return { box, parentElement: null, getBoundingClientRect: () => ({ ...box }) }
  }
  const [above, below, arrived] = [rowAt(100), rowAt(200), rowAt(200)]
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
  expect(taken()).toEqual([false, false, false])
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
  vi.advanceTimersByTime(600)
  expect(taken()).toEqual([false, false, false])
  for (const each of leave) each()
})

it("takes the second tap on what comes in the place of what was pressed, whatever that is", () => {
  const [decided] = column(200).shown
  const place = { x: 150, y: 100 }
  expect(isMeant({ ...place, target: decided!.element })).toBe(true)
  vi.advanceTimersByTime(250)
  decided!.go()
  const [receipt] = column(80).shown
  expect(isMeant({ ...place, target: null })).toBe(false)
  expect(isMeant({ x: 150, y: 20, target: receipt!.element })).toBe(false)
  // The field below was there all the time.
  expect(isMeant({ x: 150, y: 500, target: null })).toBe(true)

  vi.advanceTimersByTime(1000)
  expect(isMeant({ ...place, target: null })).toBe(true)
  catchSecondTap()
  expect([isMeant({ ...place, target: null }), isMeant({ x: 20, y: 500, target: null })]).toEqual([
    false,
    true
  ])

  // A slow phone takes a second to open a list, and another one until that is on the screen.
  frameMs = 500
  const tapAfterOpening = (ms: number, before: () => void = () => undefined) => {
    vi.advanceTimersByTime(5000)
    isMeant({ ...place, target: null })
    vi.advanceTimersByTime(1000)
    catchSecondTap()
    before()
    vi.advanceTimersByTime(ms)
    return isMeant({ ...place, target: null })
  }
  expect([200, 1200, 1600].map((ms) => tapAfterOpening(ms))).toEqual([false, false, true])
  // Whoever has gone on at another place meanwhile has seen the list.
  const goOn = () => void isMeant({ x: 20, y: 500, target: null })
  expect(tapAfterOpening(1200, goOn)).toBe(true)
  // She presses 下一题, an option, and 下一题 again.
  const [question] = column(200).shown
  question!.press()
  catchSecondTap()
  expect(question!.press()).toBe(false)
  goOn()
  expect(question!.press()).toBe(true)
  frameMs = 16
})

it("takes the second tap on a window that closes, and no press of a hurried person on what it covered", () => {
  const place = { x: 150, y: 100 }
  const pressAfter = (ms: number, target: object | null, close = catchTapOnWindow) => {
    vi.advanceTimersByTime(5000)
    isMeant({ ...place, target: null })
    close()
    vi.advanceTimersByTime(ms)
    return isMeant({ ...place, target })
  }
  expect([pressAfter(260, null), pressAfter(400, null)]).toEqual([false, true])
  const openSlowly = () => {
    vi.advanceTimersByTime(1000)
    catchTapOnOpening()
  }
  expect([pressAfter(260, null, openSlowly), pressAfter(400, null, openSlowly)]).toEqual([false, true])
  // A busy browser hears late of a tap that came at once.
  const firstAt = performance.now()
  isMeant({ ...place, target: null })
  catchTapOnWindow()
  vi.advanceTimersByTime(1500)
  expect(isMeant({ ...place, target: null }, firstAt + 120)).toBe(false)
  const [deciding] = column(200).shown
  expect([pressAfter(400, deciding!.element), pressAfter(600, deciding!.element)]).toEqual([false, true])
  // Beside a menu, she could read it all the time.
  const pressBeside = (ms: number) => pressAfter(ms, deciding!.element, catchTapBesideMenu)
  expect([pressBeside(260), pressBeside(400)]).toEqual([false, true])

  // A request on a screen that is covered takes no press on what lies over it.
  const box = { left: 0, top: 0, width: 300, height: 200 }
  const leave = standsHere({ parentElement: null, getBoundingClientRect: () => box }, true)
  vi.advanceTimersByTime(5000)
  isMeant({ x: 150, y: 500, target: null })
  catchTapOnWindow()
  expect(deciding!.press()).toBe(true)
  leave()
})

it("holds nobody up who has scrolled", () => {
  const { scroll, shown } = column(100, 100, 300, 300, 300)
  const [first, second, third, , last] = shown
  second!.go()
  scroll(50)
  forgetBefore()
  expect(third!.press()).toBe(true)
  // Lists let go of rows that are far away.
  last!.go()
  scroll(50)
  expect(first!.press()).toBe(true)
})

it("gives time to read what comes in unasked", () => {
  const element = {
    parentElement: null,
    getBoundingClientRect: () => ({ left: 0, top: 300, width: 300, height: 200 })
  }
  const leave = standsHere(element, true)
  const press = () => isMeant({ x: 150, y: 400, target: element })
  expect(press()).toBe(false)
  vi.advanceTimersByTime(600)
  expect(press()).toBe(true)
  leave()
})
