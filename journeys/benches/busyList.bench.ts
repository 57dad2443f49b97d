import { CommandId, MessageId } from "@quarnix/contracts/identifiers"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { randomUUID } from "node:crypto"
import { pairPhone } from "../../sandbox/computers/sandbox.testing.ts"
import { holdLimit } from "../../scripts/limits.ts"
import { startMeasuredPhone } from "./measuredPhone.ts"

// A very long list on the screen of an older phone, while agents answer in several conversations at once.

const CONVERSATIONS = 10_000
const ANSWERS = 5
const SLOWED = 4
const PACE_MS = 100
const MEASURED_FRAMES = 150
const FRAME_MS = 1000 / 60
const TIMES = 3
const MOST_DROPPED = 10

const phone = await startMeasuredPhone({
  agentPaceMs: PACE_MS,
  practice: { cases: 300, conversations: CONVERSATIONS }
})
const { office, page } = phone

/** Asks for long answers from another phone of the same lawyer. */
const askElsewhere = async () => {
  const other = await pairPhone(office)
  const socket = await other.connect()
  const { threads } = await (await other.fetch("/api/orchestration/shell")).json()
  for (const { id, interactionMode, runtimeMode } of threads.slice(0, ANSWERS)) {
    const now = new Date().toISOString()
    await socket.call(ORCHESTRATION_WS_METHODS.dispatchCommand, {
      type: "thread.turn.start",
      commandId: CommandId.make(randomUUID()),
      threadId: id,
      message: { messageId: MessageId.make(randomUUID()), role: "user", text: "请详细分析", attachments: [] },
      interactionMode,
      runtimeMode,
      createdAt: now
    })
  }
  return socket
}

const droppedFrames = () =>
  page.evaluate(
    ([count, frame]) =>
      new Promise<number>((resolve) => {
        const times: Array<number> = []
        let last = performance.now()
        const onFrame = (now: number) => {
          times.push(now - last)
          last = now
          const passed = times.reduce((sum, time) => sum + time, 0)
          if (passed < count! * frame!) requestAnimationFrame(onFrame)
          else resolve(times.reduce((sum, time) => sum + Math.max(0, Math.round(time / frame!) - 1), 0))
        }
        requestAnimationFrame(onFrame)
      }),
    [MEASURED_FRAMES, FRAME_MS]
  )

try {
  await phone.openApp()
  await page
    .getByRole("button", { name: /^第二笔转账没有备注/ })
    .first()
    .waitFor()
  await page.waitForTimeout(5000)
  await phone.slowDown(SLOWED)
  const dropped: Array<number> = []
  for (let time = 0; time < TIMES; time++) {
    const socket = await askElsewhere()
    await page.waitForTimeout(500)
    dropped.push(await droppedFrames())
    socket.close()
    await page.waitForTimeout(5000)
  }
  holdLimit({
    what: `a list of ${CONVERSATIONS} while ${ANSWERS} answers grow, of ${MEASURED_FRAMES}`,
    measured: Math.min(...dropped),
    most: MOST_DROPPED,
    unit: "frames"
  })
} finally {
  await phone.stop()
}
