import * as Effect from "effect/Effect"
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { chromium } from "playwright-core"
import { ThreadNotes } from "../sandbox/computers/agent/threadNotes.ts"
import { READ_MATERIAL, toolActivity } from "../sandbox/computers/agent/tools.ts"
import { Computer } from "../sandbox/computers/computer.ts"
import { OFFICE_COMPUTER } from "../sandbox/computers/computerIdentity.ts"
import { startTestSandbox } from "../sandbox/computers/sandbox.testing.ts"
import { openStore } from "../sandbox/store.ts"
import { bundle } from "../scripts/bundle.ts"
import { provideChromium } from "../scripts/chromium.ts"
import { signInAndPair } from "./pairing.ts"
import { runSandbox } from "./runSandbox.ts"
import { enter, press } from "./signingIn.ts"

// A reply grows in a long conversation on the screen of a phone. The same screen at rest is measured in the same run:
// what the machine and the browser take for themselves is no fault of the app.

const STEPS = 200
/** Between two pieces of the reply: 20 a second. */
const PACE_MS = 50
const MEASURED_MS = 2000
/** The smoothest reply is the one that nothing else on the machine disturbed. */
const REPLIES = 3
const LONGEST_FRAME_MS = 50
const TITLE = "利息能主张到哪里"

/** Writes the steps into the conversation while its computer rests. */
const seedSteps = async (folder: string) => {
  await (await startTestSandbox({ folder })).stop()
  const store = openStore(folder)
  const computer = new Computer(store, folder, OFFICE_COMPUTER)
  const thread = [...computer.orchestration.threads.values()].find(({ title }) => title === TITLE)
  if (thread === undefined) throw new Error(`There is no conversation "${TITLE}".`)
  const notes = new ThreadNotes(computer.orchestration, thread.id)
  const turnId = thread.latestTurn?.turnId ?? null
  for (let step = 1; step <= STEPS; step++) {
    notes.activity(turnId, toolActivity(READ_MATERIAL, `step-${step}`, "completed", `第 ${step} 份`))
  }
  store.close()
}

/** Notes the time between frames, and on demand which rows React draws anew. Runs in the page. */
const watchPage = () => {
  type Fiber = {
    readonly alternate: Fiber | null
    readonly child: Fiber | null
    readonly sibling: Fiber | null
    readonly flags: number
    readonly memoizedProps: { readonly entry?: { readonly id: string } } | null
  }
  const PERFORMED_WORK = 1
  const watch = { frames: [] as Array<number>, rows: null as Record<string, number> | null }
  Object.assign(window, { watch })

  let last = performance.now()
  const onFrame = (now: number) => {
    watch.frames.push(now - last)
    last = now
    requestAnimationFrame(onFrame)
  }
  requestAnimationFrame(onFrame)

  const visit = (fiber: Fiber, drawn: Set<string>) => {
    const id = fiber.memoizedProps?.entry?.id
    if (id !== undefined && (fiber.flags & PERFORMED_WORK) !== 0) drawn.add(id)
    // React left everything below alone.
    if (fiber.alternate !== null && fiber.alternate.child === fiber.child) return
    for (let child = fiber.child; child !== null; child = child.sibling) visit(child, drawn)
  }
  Object.assign(window, {
    __REACT_DEVTOOLS_GLOBAL_HOOK__: {
      supportsFiber: true,
      inject: () => 1,
      onCommitFiberUnmount: () => {},
      onCommitFiberRoot: (_: number, { current }: { readonly current: Fiber }) => {
        if (watch.rows === null) return
        const drawn = new Set<string>()
        visit(current, drawn)
        for (const id of drawn) watch.rows[id] = (watch.rows[id] ?? 0) + 1
      }
    }
  })
}

type Watch = { frames: Array<number>; rows: Record<string, number> | null }

const computers = mkdtempSync(path.join(tmpdir(), "veskora-streaming-"))
await seedSteps(computers)
const { office, stop } = await startTestSandbox({ folder: computers, agentPaceMs: PACE_MS })
// The app and the account it signs in to.
const served = await runSandbox(await bundle("web"))
const browser = await chromium.launch({ executablePath: await provideChromium(), args: ["--no-sandbox"] })

try {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, locale: "zh-CN" })
  page.setDefaultTimeout(60_000)
  await page.addInitScript(watchPage)
  await page.goto(served.ready.app)
  await signInAndPair(page, served.ready, (await Effect.runPromise(office.state)).pairingLink!)
  await page.getByRole("button", { name: new RegExp(`^${TITLE}`) }).click()
  await page.getByText(`第 ${STEPS} 份`).waitFor()

  const longestFrame = async () => {
    await page.evaluate(() => void ((window as unknown as { watch: Watch }).watch.frames = []))
    await page.waitForTimeout(MEASURED_MS)
    return Math.max(...(await page.evaluate(() => (window as unknown as { watch: Watch }).watch.frames)))
  }
  /** Measures while a reply grows. The steps before it have their own time. */
  const duringReply = async <A>(question: string, measure: () => Promise<A>): Promise<A> => {
    await enter(page, "消息", question)
    await press(page, "发送")
    await page.getByText(question, { exact: true }).waitFor()
    await page.waitForTimeout(PACE_MS * 30)
    const measured = await measure()
    await press(page, "停止助手")
    await page.getByRole("button", { name: "发送" }).waitFor()
    return measured
  }

  await page.waitForTimeout(1000)
  const atRest = await longestFrame()
  const replies: Array<number> = []
  for (let reply = 1; reply <= REPLIES; reply++) {
    replies.push(await duringReply(`请详细分析，第 ${reply} 次`, longestFrame))
  }
  const growing = Math.min(...replies)

  // Looking at what React draws takes time itself, so one more reply is for that alone.
  const rows = await duringReply("请详细分析，最后一次", async () => {
    await page.evaluate(() => void ((window as unknown as { watch: Watch }).watch.rows = {}))
    await page.waitForTimeout(MEASURED_MS)
    return page.evaluate(() => (window as unknown as { watch: Watch }).watch.rows ?? {})
  })
  const drawings = Object.values(rows).toSorted((a, b) => b - a)

  console.log(`${STEPS} steps, a reply that grows every ${PACE_MS} ms:`)
  console.log(`  longest frame ${growing.toFixed(0)} ms, of the same screen at rest ${atRest.toFixed(0)} ms`)
  console.log(`  rows drawn anew: ${drawings.length}, ${drawings[0] ?? 0} times in ${MEASURED_MS / 1000} s`)
  if (growing > LONGEST_FRAME_MS || drawings.length !== 1) {
    console.error(
      `No frame may take over ${LONGEST_FRAME_MS} ms, and only the growing row may be drawn anew.`
    )
    process.exitCode = 1
  }
} finally {
  await browser.close()
  await served.stop()
  await stop()
  rmSync(computers, { recursive: true, force: true })
}
