import { startMeasuredPhone } from "./measuredPhone.ts"

// A lawyer types the name of a party into the search over a very long list of cases, on an older phone.

const CASES = 1000
const SLOWED = 4
const FRAME_MS = 1000 / 60
const TYPED = ["周", "周砚", "周砚秋", "周砚秋诉", "周砚秋", "周", "贺", "贺临", "贺临川", "林", "林知", "林知夏"]

const phone = await startMeasuredPhone({ practice: { cases: CASES, conversations: CASES } })
const { page } = phone

/** From the key until the list has been drawn anew; React does both before it answers the key. */
const timeToFilter = (text: string) =>
  page.getByRole("textbox", { name: "搜索案件、当事人、排期事项" }).evaluate((field, value) => {
    const { set } = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")!
    set!.call(field, value)
    const pressedAt = performance.now()
    field.dispatchEvent(new Event("input", { bubbles: true }))
    return performance.now() - pressedAt
  }, text)

try {
  await phone.openApp()
  await page.getByRole("button", { name: "返回上一级" }).click()
  await page.getByRole("tab", { name: "案件" }).click()
  await page.getByRole("button", { name: "全部 1000", exact: true }).waitFor()
  await page.getByRole("button", { name: "搜索", exact: true }).click()
  await page.waitForTimeout(2000)
  await phone.slowDown(SLOWED)
  const times: Array<number> = []
  for (const text of [...TYPED, ...TYPED]) {
    times.push(await timeToFilter(text))
    await page.waitForTimeout(300)
  }
  // The first time round the code is still being compiled.
  const warm = times.slice(TYPED.length).toSorted((a, b) => a - b)
  const median = warm[Math.floor(warm.length / 2)]!
  console.log(`${CASES} cases are filtered in ${median.toFixed(1)} ms by a processor slowed ${SLOWED} times`)
  console.log(`  a frame has ${FRAME_MS.toFixed(1)} ms, the longest took ${warm.at(-1)!.toFixed(1)} ms`)
  if (median > FRAME_MS) {
    console.error("That is more than a frame.")
    process.exitCode = 1
  }
} finally {
  await phone.stop()
}
