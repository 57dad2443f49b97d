import { startMeasuredPhone } from "./measuredPhone.ts"

// A lawyer types the name of a party into the search over a very long list of cases, on an older phone.

const CASES = 1000
const SLOWED = 4
const FRAME_MS = 1000 / 60
const TYPED = ["周砚秋", "溪午", "林知夏", "沈采薇", "许青棠", "澄屿", "方氏", "恒杉"]

const phone = await startMeasuredPhone({ practice: { cases: CASES, conversations: CASES } })
const { page } = phone

interface Times {
  /** Until the field shows what was typed, and the next key can come. */
  readonly answered: number
  /** Until the rows that fill the screen are those that were asked for. */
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

const median = (values: ReadonlyArray<number>) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!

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
  const answered = median(warm.map((each) => each.answered))
  const shown = median(warm.map((each) => each.shown))
  console.log(`A search among ${CASES} cases, by a processor slowed ${SLOWED} times:`)
  console.log(
    `  a key is answered in ${answered.toFixed(1)} ms, and its rows are drawn in ${shown.toFixed(0)} ms`
  )
  if (answered > FRAME_MS) {
    console.error(`A key may take one frame: ${FRAME_MS.toFixed(1)} ms.`)
    process.exitCode = 1
  }
} finally {
  await phone.stop()
}
