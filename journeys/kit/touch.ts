import { readFileSync } from "node:fs"
import type { Page } from "playwright-core"
import type { AnyPhone, Found } from "./anyPhone.ts"

export const press = (page: AnyPhone, name: string) => page.getByRole("button", { name, exact: true }).click()

/** For so long the app takes no tap on what has just come under the finger: mobile/theme/presses/pressGuard.ts. */
export const UNSEEN_MS = 350

/** The app ignores presses that decide something until there was time to read it. */
export const untilRead = (page: AnyPhone) => page.waitForTimeout(700)

/** Presses a button that decides something. */
export const decide = async (page: AnyPhone, what: string | Found) => {
  const button = typeof what === "string" ? page.getByRole("button", { name: what, exact: true }) : what
  await button.waitFor()
  await untilRead(page)
  await button.click()
}

/** Presses the button, and gives the file that is downloaded. */
export const downloaded = async (page: AnyPhone, button: string) => {
  const download = page.waitForEvent("download")
  await press(page, button)
  const file = await download
  return { name: file.suggestedFilename(), bytes: readFileSync(await file.path()) }
}

export const enter = (page: AnyPhone, field: string, text: string) =>
  page.getByRole("textbox", { name: field, exact: true }).fill(text)

export const reads = (page: AnyPhone, sentence: string) => page.getByText(sentence, { exact: true }).waitFor()

interface Point {
  readonly x: number
  readonly y: number
}

/** Moves a finger to the left: it comes down at this point, and leaves the screen `distance` further on. */
export const swipeLeft = async (
  page: Page,
  { x, y }: Point,
  distance: number,
  {
    end = "touchEnd",
    heldMs = 0,
    other
  }: {
    /** `touchCancel`: something has come over the app. */
    readonly end?: "touchCancel" | "touchEnd"
    /** How long the finger rests before it moves, in milliseconds. */
    readonly heldMs?: number
    /** Where another finger comes down half-way. */
    readonly other?: Point
  } = {}
) => {
  const finger = await page.context().newCDPSession(page)
  const touch = (
    type: "touchCancel" | "touchEnd" | "touchMove" | "touchStart",
    ...touchPoints: ReadonlyArray<Point>
  ) => finger.send("Input.dispatchTouchEvent", { type, touchPoints: [...touchPoints] })
  await touch("touchStart", { x, y })
  await page.waitForTimeout(heldMs)
  for (let step = 1; step <= 10; step++) {
    const at = { x: x - (distance * step) / 10, y }
    await touch("touchMove", at, ...(other && step > 5 ? [other] : []))
    // A finger moves once in a frame.
    await page.waitForTimeout(16)
  }
  await touch(end)
  // The browser takes a tap that follows at once for a part of the swipe. A quick finger takes this long.
  await page.waitForTimeout(200)
  await finger.detach()
}
