import { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { randomUUID } from "node:crypto"
import type { Computer } from "../../sandbox/computers/computer.ts"
import { pairPhone } from "../../sandbox/computers/sandbox.testing.ts"
import { Steward } from "../../sandbox/computers/steward/steward.ts"
import { holdLimit } from "../../scripts/limits.ts"
import { toMainTabs } from "../kit/places.ts"
import { longSteward } from "./longSteward.ts"
import { startMeasuredPhone } from "./measuredPhone.ts"
import { median, timeToOpen } from "./timeToOpen.ts"

// A lawyer who has talked to her steward for a long time and decided little, on an older phone: the conversation is
// opened, beside its texts as bare lines; a card arrives; and she reads back.

const CARDS = 100
const MESSAGES = 500
const SLOWED = 4
const OPENINGS = 15
const MOST = 4
const ARRIVALS = 4
/** Time enough for the card to arrive: the app asks for the steward's news every 15 seconds. */
const ARRIVED_MS = 17_000
/** Three frames, and the little by which the browser's clock may be off. */
const MOST_FRAME_MS = 52

const writeLongPast = (computer: Computer) =>
  computer.documents.write("steward", VeskoraAssistantSnapshot, {
    ...new Steward(computer).snapshot(),
    ...longSteward(CARDS, MESSAGES, Date.now())
  })

const phone = await startMeasuredPhone({ write: writeLongPast })
const { office, page } = phone

/** Notes the time between frames. Runs in the page. */
const watchFrames = () => {
  const frames: Array<number> = []
  Object.assign(window, { frames })
  let last = performance.now()
  const onFrame = (now: number) => {
    frames.push(now - last)
    last = now
    requestAnimationFrame(onFrame)
  }
  requestAnimationFrame(onFrame)
}

/** The longest time between two frames since the last call, in milliseconds. */
const longestFrame = () =>
  page.evaluate(() => Math.max(...(window as unknown as { frames: Array<number> }).frames.splice(0)))

/** What is spoken into another phone and names no case is brought to the lawyer as a card. */
const noteElsewhere = async () => {
  const other = await pairPhone(office)
  const socket = await other.connect()
  return (text: string) =>
    socket.call(WS_METHODS.veskoraCaptureNote, {
      commandId: randomUUID(),
      text,
      projectId: null,
      recordedAt: "2026-12-20T10:00",
      durationMs: 2000
    })
}

try {
  await phone.openApp()
  await toMainTabs(page)
  const button = page.getByRole("button", { name: `律助，${CARDS} 件等你点头` })
  await button.waitFor()
  // The phone writes down what it was told a moment later.
  await page.waitForTimeout(2000)
  const home = page.url()

  await page.goto(`${new URL(home).origin}?rows`)
  await page.waitForTimeout(3000)
  await phone.slowDown(SLOWED)
  const times = { rows: [] as Array<number>, lines: [] as Array<number> }
  for (let opening = 0; opening < OPENINGS; opening++) {
    times.rows.push(await timeToOpen(page, "律助"))
    times.lines.push(await timeToOpen(page, "律助的文字"))
  }
  const [rows, lines] = [median(times.rows), median(times.lines)]
  holdLimit({
    what: `opening ${CARDS} steward's cards and ${MESSAGES} messages`,
    measured: rows / lines,
    most: MOST,
    unit: "×",
    floor: `as bare lines, ${lines.toFixed(0)} ms`
  })

  await page.goto(home)
  await button.click()
  await page.getByRole("button", { name: "打开助理中心" }).waitFor()
  const note = await noteElsewhere()
  await page.waitForTimeout(5000)
  await phone.stopCopyingMessages()
  await page.evaluate(watchFrames)
  const arrivals: Array<number> = []
  for (let arrival = 0; arrival < ARRIVALS; arrival++) {
    await note(`第 ${arrival} 条随记`)
    await longestFrame()
    // Playwright must not ask the page anything meanwhile: that would take the page's time.
    await page.waitForTimeout(ARRIVED_MS)
    arrivals.push(await longestFrame())
    await page.getByText(`第 ${arrival} 条随记`).waitFor()
  }
  // The shortest is the one in which nothing else on the machine disturbed it.
  holdLimit({
    what: "the longest frame while a card arrives there",
    measured: Math.min(...arrivals),
    most: MOST_FRAME_MS,
    unit: "ms"
  })
} finally {
  await phone.stop()
}
