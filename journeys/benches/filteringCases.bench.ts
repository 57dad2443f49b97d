import { holdLimit } from "../../scripts/limits.ts"
import { startMeasuredPhone } from "./measuredPhone.ts"
import { median } from "./timeToOpen.ts"

// A lawyer types the name of a party into the search over a very long list of cases, on an older phone.

const CASES = 1000
const SLOWED = 4
const FRAME_MS = 1000 / 60
const TYPED = ["周砚秋", "溪午", "林知夏", "沈采薇", "许青棠", "澄屿", "方氏", "恒杉"]

const phone = await startMeasuredPhone({ practice: { cases: CASES, conversations: CASES } })
const { page } = phone

interface Times {
  /** Milliseconds until the field shows what was typed, and the next key can come. */
  readonly answered: number
  /** Milliseconds until the rows that fill the screen are those that were asked for. */
  readonly shown: number
}

const typeIn = (text: string): Promise<Times> =>
  page.getByRole("textbox", { name: "搜索案件、当事人、排期事项" }).evaluate(async (field, value) => {
    const { set } = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")!
    const firstRow = () => document.querySelector('[aria-label^="打开案件"]')?.ariaLabel
    const isShown = () => firstRow()?.includes(value) === true
    set!.call(field, value)
    const pressedAt = performance.now()
    field.dispatchEvent(new Event("input", { bubbles: true }))
    const answered = performance.now() - pressedAt
    while (!isShown()) await new Promise(requestAnimationFrame)
    return { answered, shown: performance.now() - pressedAt }
  }, text)

try {
  await phone.openApp()
  await page.getByRole("button", { name: "返回上一级" }).click()
  await page.getByRole("tab", { name: "案件" }).click()
  await page.getByRole("button", { name: "全部 1000", exact: true }).waitFor()
  await page.getByRole("button", { name: "搜索", exact: true }).click()
  await page.waitForTimeout(2000)
  await phone.slowDown(SLOWED)
  const times: Array<Times> = []
  for (const text of [...TYPED, ...TYPED]) {
    times.push(await typeIn(text))
    await page.waitForTimeout(300)
  }
  // The first time round the code is still being compiled.
  const warm = times.slice(TYPED.length)
  console.log(`The rows of a search are drawn in ${median(warm.map((each) => each.shown)).toFixed(0)} ms.`)
  holdLimit({
    what: `a key in a search among ${CASES} cases`,
    measured: median(warm.map((each) => each.answered)),
    most: FRAME_MS,
    unit: "ms"
  })
} finally {
  await phone.stop()
}
