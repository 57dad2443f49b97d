import { readFileSync } from "node:fs"
import type { AnyPhone, Found } from "./anyPhone.ts"

export const press = (page: AnyPhone, name: string) => page.getByRole("button", { name, exact: true }).click()

/** The app ignores presses that decide something until there was time to read it. */
export const untilRead = (page: AnyPhone) => page.waitForTimeout(700)

/** Presses a button that decides something. */
export const decide = async (page: AnyPhone, what: string | Found) => {
  const button = typeof what === "string" ? page.getByRole("button", { name: what, exact: true }) : what
  await button.waitFor()
  await untilRead(page)
  await button.click()
}

/** The file that comes of a press. */
export const downloaded = async (page: AnyPhone, button: string) => {
  const download = page.waitForEvent("download")
  await press(page, button)
  const file = await download
  return { name: file.suggestedFilename(), bytes: readFileSync(await file.path()) }
}

export const enter = (page: AnyPhone, field: string, text: string) =>
  page.getByRole("textbox", { name: field, exact: true }).fill(text)

export const reads = (page: AnyPhone, sentence: string) => page.getByText(sentence, { exact: true }).waitFor()
