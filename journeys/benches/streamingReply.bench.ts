import type { Script } from "../../sandbox/computers/agent/script.ts"
import { ThreadNotes } from "../../sandbox/computers/agent/threadNotes.ts"
import { READ_MATERIAL, toolActivity } from "../../sandbox/computers/agent/tools.ts"
import type { Computer } from "../../sandbox/computers/computer.ts"
import { OFFICE_CASES } from "../../sandbox/computers/practice/officeCases.ts"
import { holdLimit } from "../../scripts/limits.ts"
import { enter, press } from "../kit/touch.ts"
import { LONG_REPLIES, type LongReply, textOf } from "./longReplies.ts"
import { startMeasuredPhone } from "./measuredPhone.ts"
import { drawnRows, type Watch, watchPage } from "./watchPage.ts"

// Long replies of each kind grow on the screen of an older phone, and a short one in long conversations. The same screen
// at rest is measured in the same run: what the machine and the browser take for themselves is no fault of the app.

const SLOWED = 4
/** Between two pieces of the reply: 20 a second. */
const PACE_MS = 50
const MEASURED_FRAMES = 150
const FRAME_MS = 1000 / 60
/** The smoothest time is the one in which nothing else on the machine disturbed the reply. */
const TIMES = 3
const MOST_DROPPED = 5

const SHORT: LongReply = { ...LONG_REPLIES[0]!, begun: 3 }

interface Conversation {
  readonly title: string
  readonly steps: number
  readonly reply: LongReply
}

const CONVERSATIONS: ReadonlyArray<Conversation> = [
  ...LONG_REPLIES.map((reply) => ({ title: reply.name, steps: 0, reply })),
  { title: "之前 200 步", steps: 200, reply: SHORT },
  { title: "之前 5000 步", steps: 5000, reply: SHORT }
]

const ASK = "请接着写"

const conversations = CONVERSATIONS.map(({ title }) => ({
  title,
  turns: [{ daysAgo: 1, ask: "请看一下", answer: "好的。" }]
}))

const writeSteps = ({ orchestration }: Computer) => {
  for (const thread of orchestration.threads.values()) {
    const notes = new ThreadNotes(orchestration, thread.id)
    const steps = CONVERSATIONS.find(({ title }) => title === thread.title)?.steps ?? 0
    for (let step = 1; step <= steps; step++) {
      const turnId = thread.latestTurn?.turnId ?? null
      notes.activity(turnId, toolActivity(READ_MATERIAL, `step-${step}`, "completed", `第 ${step} 份`))
    }
  }
}

function* answer({ text }: { readonly text: string }): Script {
  const { reply } = CONVERSATIONS.find(({ title }) => text.endsWith(title))!
  const begun = textOf(reply, reply.begun)
  yield { do: "say", text: textOf(reply, reply.begun + 200), atOnce: begun.length }
}

declare const watch: Watch

const phone = await startMeasuredPhone({
  agentPaceMs: PACE_MS,
  office: { cases: [{ ...OFFICE_CASES[0]!, conversations }], answerTo: answer },
  write: writeSteps
})
const { page } = phone

const dropped = async () => {
  await page.evaluate(() => void (watch.frames = []))
  await page.waitForTimeout(MEASURED_FRAMES * FRAME_MS)
  const frames = await page.evaluate(() => watch.frames)
  return frames.reduce((sum, time) => sum + Math.max(0, Math.round(time / FRAME_MS) - 1), 0)
}

const least = async (times: number, measure: () => Promise<number>) => {
  const measured: Array<number> = []
  for (let time = 0; time < times; time++) measured.push(await measure())
  return Math.min(...measured)
}

const KEYS = 40
const SLOWEST_KEY_MS = 50

/**
 * From a key until the letter is painted, for the key that waits longest after the first, which loads what writing needs.
 * Browsers count in steps of 8 ms.
 */
const slowestKey = async () => {
  await page.getByRole("textbox", { name: "消息" }).focus()
  await page.keyboard.press("a")
  await page.waitForTimeout(200)
  await page.evaluate(() => {
    const times: Array<number> = []
    Object.assign(window, { keyTimes: times })
    new PerformanceObserver((list) =>
      times.push(...list.getEntries().map(({ duration }) => duration))
    ).observe({
      type: "event",
      durationThreshold: 16
    } as PerformanceObserverInit)
  })
  for (let key = 0; key < KEYS; key++) {
    await page.keyboard.press("a")
    await page.waitForTimeout(60)
  }
  const slowest = await page.evaluate(() =>
    Math.max(0, ...(window as unknown as { keyTimes: Array<number> }).keyTimes)
  )
  await enter(page, "消息", "")
  return slowest
}

const open = (title: string) => page.getByRole("button", { name: new RegExp(`^${title}`) }).click()

/** Text from the end of the conversation: once it is there, all of it is. */
const endOf = ({ reply }: Conversation) => page.getByText(`第 ${reply.begun} 段`).last()

/** From the press until the end of the finished conversation is painted. */
const timeToOpen = async (conversation: Conversation) => {
  const time = await page.evaluate(
    async ([title, end]) => {
      const row = [...document.querySelectorAll<HTMLElement>("[role=button]")].find(({ ariaLabel }) =>
        ariaLabel?.startsWith(title!)
      )
      const pressedAt = performance.now()
      row?.click()
      while (!document.body.textContent.includes(end!)) await new Promise(requestAnimationFrame)
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
      return performance.now() - pressedAt
    },
    [conversation.title, `第 ${conversation.reply.begun} 段`]
  )
  await press(page, "返回上一级")
  return time
}

try {
  await page.addInitScript(watchPage)
  await phone.openApp()
  await phone.slowDown(SLOWED)
  await open(CONVERSATIONS[0]!.title)
  await page.waitForTimeout(1000)
  const atRest = `at rest, ${await least(TIMES, dropped)} frames`
  await press(page, "返回上一级")

  for (const conversation of CONVERSATIONS) {
    const { title } = conversation
    await open(title)
    await enter(page, "消息", `${ASK}：${title}`)
    await press(page, "发送")
    await endOf(conversation).waitFor()
    await page.waitForTimeout(500)
    const frames = await least(TIMES, dropped)
    const rows = (await drawnRows(page)).length
    const key = await least(TIMES, slowestKey)
    await press(page, "停止助手")
    await page.getByRole("button", { name: "发送" }).waitFor()
    await press(page, "返回上一级")
    const opening = await least(TIMES, () => timeToOpen(conversation))
    console.log(`${title}: a key waits ${key} ms at most, then opens in ${opening.toFixed(0)} ms`)
    const what = `a reply that grows (${title})`
    holdLimit({
      what: `${what}, of ${MEASURED_FRAMES}`,
      measured: frames,
      most: MOST_DROPPED,
      unit: "frames",
      floor: atRest
    })
    if (rows !== 1) {
      console.error(`${rows} rows were drawn anew, and not only the one that grows.`)
      process.exitCode = 1
    }
    if (conversation.steps === 200) {
      holdLimit({ what: `${what}: a key`, measured: key, most: SLOWEST_KEY_MS, unit: "ms" })
    }
  }
} finally {
  await phone.stop()
}
