import type { Script } from "../../sandbox/computers/agent/script.ts"
import { ThreadNotes } from "../../sandbox/computers/agent/threadNotes.ts"
import { READ_MATERIAL, toolActivity } from "../../sandbox/computers/agent/tools.ts"
import type { Computer } from "../../sandbox/computers/computer.ts"
import { OFFICE_CASES } from "../../sandbox/computers/practice/officeCases.ts"
import { holdLimit } from "../../scripts/limits.ts"
import { enter, press } from "../kit/touch.ts"
import { LONG_REPLIES, type LongReply, textOf } from "./longReplies.ts"
import { startMeasuredPhone } from "./measuredPhone.ts"
import { drawnRows, watchPage } from "./watchPage.ts"

// Long replies of each kind grow on the screen, and a short one in long conversations.

const SLOWED = 4
/** The time between two pieces of a reply: 20 come each second. */
const PACE_MS = 50
const MEASURED_MS = 2500
/** An older phone is about four times as slow, and would have no time left. */
const MOST_WORK_MS = MEASURED_MS / SLOWED
/** How often each conversation is measured. The lowest result is the one that nothing else on the machine disturbed. */
const TIMES = 3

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

const phone = await startMeasuredPhone({
  agentPaceMs: PACE_MS,
  office: { cases: [{ ...OFFICE_CASES[0]!, conversations }], answerTo: answer },
  write: writeSteps
})
const { page } = phone

const least = async (times: number, measure: () => Promise<number>) => {
  const measured: Array<number> = []
  for (let time = 0; time < times; time++) measured.push(await measure())
  return Math.min(...measured)
}

const KEYS = 40
/** The longest that anybody should wait for a letter or a press. On a quiet machine it is half of that. */
const SLOWEST_KEY_MS = 100

/**
 * Milliseconds from a key until its letter is painted, for the slowest key. The first key does not count: it loads what writing
 * needs. Browsers count in steps of 8 ms.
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

/** Milliseconds from the press until the end of the finished conversation is painted. */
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

  for (const conversation of CONVERSATIONS) {
    const { title } = conversation
    await open(title)
    await enter(page, "消息", `${ASK}：${title}`)
    await press(page, "发送")
    await endOf(conversation).waitFor()
    await page.waitForTimeout(500)
    const work = await least(TIMES, () => phone.workWithin(MEASURED_MS))
    const rows = (await drawnRows(page)).length
    await phone.slowDown(SLOWED)
    const key = await least(TIMES, slowestKey)
    await press(page, "停止助手")
    await page.getByRole("button", { name: "发送" }).waitFor()
    await press(page, "返回上一级")
    const opening = await least(TIMES, () => timeToOpen(conversation))
    await phone.slowDown(1)
    console.log(`${title}: a key waits ${key} ms at most, then opens in ${opening.toFixed(0)} ms`)
    const what = `while a reply grows (${title})`
    holdLimit({
      what: `the page's work in ${MEASURED_MS} ms, ${what}`,
      measured: work,
      most: MOST_WORK_MS,
      unit: "ms"
    })
    if (rows !== 1) {
      console.error(`${rows} rows were drawn anew, and not only the one that grows.`)
      process.exitCode = 1
    }
    if (conversation.steps === 200) {
      holdLimit({ what: `a key, ${what}`, measured: key, most: SLOWEST_KEY_MS, unit: "ms" })
    }
  }
} finally {
  await phone.stop()
}
