import { holdLimit } from "../../scripts/limits.ts"
import { toMainTabs } from "../kit/places.ts"
import { enter } from "../kit/touch.ts"
import { startMeasuredPhone } from "./measuredPhone.ts"
import { drawnRows, watchPage } from "./watchPage.ts"

// The steward answers, and is asked for more of it every two and a half seconds. Only its answer is drawn anew.

const PACE_MS = 1000
/** How long to wait for the answer's first words, and then how long to watch it grow. */
const FIRST_WORDS_MS = 8000
const GROWING_MS = 8000

const phone = await startMeasuredPhone({ agentPaceMs: PACE_MS })
const { page } = phone
try {
  await page.addInitScript(watchPage)
  await phone.openApp()
  await toMainTabs(page)
  await page.getByRole("button", { name: /^律助/ }).click()
  await enter(page, "跟律师助理说…", "今天有什么要紧的")
  await page.getByRole("button", { name: "发送", exact: true, disabled: false }).last().click()
  await page.waitForTimeout(FIRST_WORDS_MS)
  const drawn = await drawnRows(page, GROWING_MS)
  const isAnswer = (row: string) => row.endsWith("-reply")
  if (!drawn.some(isAnswer)) throw new Error("The steward's answer did not grow, so nothing was measured.")
  // The row that says "thinking" counts seconds, so it may be drawn again.
  const others = drawn.filter((row) => !isAnswer(row) && row !== "thinking")
  if (others.length > 0) console.log(`Drawn anew for nothing: ${others.join(", ")}`)
  holdLimit({
    what: "drawn anew beside the steward's answer while that grows",
    measured: others.length,
    most: 0,
    unit: "rows"
  })
} finally {
  await phone.stop()
}
