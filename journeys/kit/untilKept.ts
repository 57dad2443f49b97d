import type { Page } from "playwright-core"
import { Phone } from "../phone/phone.ts"
import type { AnyPhone } from "./anyPhone.ts"

/** What is on the screen is written down once it has been still for half a second, and then the disk takes a while. */
const KEPT_AFTER_MS = 1000

/**
 * Leaves the app the time to keep what it has. Nothing on the screen tells when that is done. The app's own clock counts
 * it, and on a busy machine the app has to come to rest as well.
 */
export const untilKept = async (phone: AnyPhone): Promise<void> => {
  if (phone instanceof Phone) return phone.waitForTimeout(KEPT_AFTER_MS)
  await (phone as Page).evaluate(
    (milliseconds) =>
      new Promise<void>((resolve) =>
        setTimeout(() => requestIdleCallback(() => resolve(), { timeout: 5000 }), milliseconds)
      ),
    KEPT_AFTER_MS
  )
}
