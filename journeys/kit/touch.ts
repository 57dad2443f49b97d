import { readFileSync } from "node:fs"
import type { AnyPhone } from "./anyPhone.ts"

export const press = (page: AnyPhone, name: string) => page.getByRole("button", { name, exact: true }).click()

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
