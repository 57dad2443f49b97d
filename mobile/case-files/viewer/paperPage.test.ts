import { afterAll, beforeAll, expect, it, vi } from "vitest"
import { createPaperPage } from "./paperPage"

const TALL = { width: 20, height: 800 }
const FLAT = { width: 40, height: 300 }
const LINE_HEIGHT = 25

beforeAll(() => {
  vi.useFakeTimers()
  vi.stubGlobal("requestAnimationFrame", (run: () => void) => setTimeout(run, 16))
})
afterAll(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** A paper on a phone: its paragraphs have so many letters, and the phone's width says how many stand in a line. */
const openPaper = (...paragraphs: ReadonlyArray<number>) => {
  const page = createPaperPage()
  let letters: ReadonlyArray<number> = []
  let [display, y] = [TALL, 0]
  const heightOf = (count: number) => Math.ceil(count / display.width) * LINE_HEIGHT
  const topOf = (index: number) => letters.slice(0, index).reduce((sum, count) => sum + heightOf(count), 0)
  const scrollTo = (wanted: number) => {
    const contentSize = { width: display.width, height: topOf(letters.length) }
    y = Math.max(0, Math.min(wanted, contentSize.height - display.height))
    const moved = { contentOffset: { x: 0, y }, contentSize, layoutMeasurement: display }
    page.ofScroll.onScroll({ nativeEvent: moved } as never)
  }
  const turn = (next: typeof display, forMs = 1000) => {
    display = next
    // A busy phone has turned the page before it tells of it.
    vi.advanceTimersByTime(200)
    page.ofScroll.onLayout({ nativeEvent: { layout: display } } as never)
    vi.advanceTimersByTime(forMs)
  }
  const write = (texts: ReadonlyArray<string>) => {
    letters = texts.map(({ length }) => length)
    for (const index of letters.keys()) {
      page.onPlaced(`${index}`, {
        getBoundingClientRect: () => ({ top: topOf(index) - y, height: heightOf(letters[index]!) })
      })
    }
    page.onDrawn(texts.map((text, index) => ({ kind: "quote", key: `${index}`, runs: [{ text }] })))
  }
  page.ofScroll.ref({
    scrollTo: (to: { readonly y: number }) => scrollTo(to.y),
    getBoundingClientRect: () => display
  } as never)
  ;(page.ofContent.ref as unknown as (view: object) => void)({
    getBoundingClientRect: () => ({ top: -y, height: topOf(letters.length) })
  })
  write(paragraphs.map((count) => "字".repeat(count)))
  turn(TALL)
  /** How many letters stand above the screen. */
  const read = () => {
    const index = letters.findLastIndex((_, each) => topOf(each) <= y)
    const above = letters.slice(0, index).reduce((sum, count) => sum + count, 0)
    return above + ((y - topOf(index)) / LINE_HEIGHT) * display.width
  }
  return { page, read, scrollTo, turn, write }
}

it("who reads in a long paragraph that ends the paper reads on at her line after a turn", () => {
  const { read, scrollTo, turn } = openPaper(400, 8000)
  scrollTo(5500)
  vi.advanceTimersByTime(1000)
  const line = read()
  expect(line).toBeGreaterThan(4000)
  turn(FLAT)
  expect(read()).toBe(line)
})

it("who turns the phone while the page still rolls reads on about where it was by then", () => {
  const { read, scrollTo, turn } = openPaper(...Array.from({ length: 100 }, () => 400))
  for (let y = 0; y <= 20_000; y += 50) {
    scrollTo(y)
    vi.advanceTimersByTime(16)
  }
  const [line, screenful] = [read(), 640]
  turn(FLAT)
  expect(Math.abs(read() - line)).toBeLessThan(screenful)
})

it("who scrolls on right after a turn reads on there after the next one", () => {
  const { read, scrollTo, turn } = openPaper(400, 8000)
  scrollTo(5500)
  vi.advanceTimersByTime(1000)
  turn(FLAT, 100)
  scrollTo(1000)
  vi.advanceTimersByTime(1000)
  const line = read()
  turn(TALL)
  expect(read()).toBe(line)
})

it("who turns the phone at the end of a paper, and back, is at the end again", () => {
  const { read, scrollTo, turn } = openPaper(400, 8000)
  turn(FLAT)
  scrollTo(Infinity)
  vi.advanceTimersByTime(1000)
  const end = read()
  turn(TALL)
  // Here more words find room above the end.
  expect(read()).toBeLessThan(end)
  turn(FLAT)
  expect(read()).toBe(end)
})

it("who turns the phone right after she has gone to the next hit still sees it", () => {
  const { page, read, scrollTo, turn } = openPaper(...Array.from({ length: 100 }, () => 400))
  scrollTo(5000)
  vi.advanceTimersByTime(1000)
  page.showMatch({ blockKey: "60", segmentKey: "60", part: 0 })
  turn(FLAT)
  expect(60 * 400 - read()).toBeLessThan(200)
  expect(read()).toBeLessThanOrEqual(60 * 400)
})

it("shows what was found far down in a long paragraph", () => {
  const { page, read } = openPaper(400, 8000)
  page.showMatch({ blockKey: "1", segmentKey: "1", part: 0.5 })
  const above = 400 + 4000 - read()
  expect(above).toBeGreaterThan(0)
  // Less than ten lines, as the keyboard may cover the rest.
  expect(above).toBeLessThan(200)
})

it("who reads a contract reads on at her line when another clause comes before it, with new numbers for all", () => {
  const contract = (...clauses: ReadonlyArray<string>) =>
    clauses.flatMap((clause, index) => [`第${index + 1}条`, clause.repeat(400)])
  const { read, scrollTo, write } = openPaper()
  // The reader's line is first within the third clause, and then at its number.
  for (const y of [1250, 1060]) {
    write(contract("甲", "乙", "丙", "丁"))
    scrollTo(y)
    vi.advanceTimersByTime(1000)
    const line = read()
    write(contract("新", "甲", "乙", "丙", "丁"))
    expect(read()).toBe(line + "第1条".length + 400)
  }
})
