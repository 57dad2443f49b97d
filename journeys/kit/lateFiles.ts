import type { Page } from "playwright-core"
import { Phone } from "../phone/phone.ts"
import type { AnyPhone } from "./anyPhone.ts"

/** Files that come only when the journey wants it, as when a cloud drive hands them out. */
export interface LateFiles {
  /** Holds back the file that is chosen next. */
  readonly hold: () => Promise<void>
  readonly handOut: () => Promise<void>
}

/** To be called before the app is used: a browser starts it anew. */
export const lateFilesOf = async (phone: AnyPhone): Promise<LateFiles> => {
  if (phone instanceof Phone) return phone.lateFiles
  const page = phone as Page
  await page.addInitScript(() => {
    // The browser's own page about a missing network has no storage.
    if (!("FileSystemWritableFileStream" in globalThis)) return
    const write = FileSystemWritableFileStream.prototype.write
    FileSystemWritableFileStream.prototype.write = async function (data) {
      const late: unknown = Reflect.get(globalThis, "isNextFileLate")
      if (data instanceof File && late === true) {
        Reflect.deleteProperty(globalThis, "isNextFileLate")
        await new Promise((handOutFile) => Object.assign(globalThis, { handOutFile }))
      }
      return write.call(this, data)
    }
  })
  await page.reload()
  return {
    hold: () => page.evaluate(() => void Object.assign(globalThis, { isNextFileLate: true })),
    handOut: () =>
      page.evaluate(() => {
        Reflect.deleteProperty(globalThis, "isNextFileLate")
        Reflect.get(globalThis, "handOutFile")?.()
      })
  }
}
