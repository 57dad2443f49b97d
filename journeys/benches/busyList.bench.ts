import { CommandId, MessageId } from "@quarnix/contracts/identifiers"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { randomUUID } from "node:crypto"
import { pairPhone } from "../../sandbox/computers/sandbox.testing.ts"
import { holdLimit } from "../../scripts/limits.ts"
import { startMeasuredPhone } from "./measuredPhone.ts"

// A very long list on the screen, while agents answer in several conversations at once.

const CONVERSATIONS = 10_000
const ANSWERS = 5
const PACE_MS = 100
const MEASURED_MS = 2500
/** An older phone is about four times as slow, and would have no time left. */
const MOST_WORK_MS = MEASURED_MS / 4
const TIMES = 3
/** How long to wait until all answers have ended, so that each measurement has its own. */
const ANSWERED_MS = 10_000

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

try {
  await phone.openApp()
  await page
    .getByRole("button", { name: /^第二笔转账没有备注/ })
    .first()
    .waitFor()
  await page.waitForTimeout(5000)
  const work: Array<number> = []
  for (let time = 0; time < TIMES; time++) {
    const socket = await askElsewhere()
    await page.waitForTimeout(500)
    work.push(await phone.workWithin(MEASURED_MS))
    socket.close()
    await page.waitForTimeout(ANSWERED_MS)
  }
  holdLimit({
    what: `the page's work in ${MEASURED_MS} ms, while ${ANSWERS} answers grow in a list of ${CONVERSATIONS}`,
    measured: Math.min(...work),
    most: MOST_WORK_MS,
    unit: "ms"
  })
} finally {
  await phone.stop()
}
