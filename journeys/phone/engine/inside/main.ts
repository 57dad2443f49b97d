import { Phone } from "../../phone.ts"
import type { OpenedScreen } from "../openInHermes.ts"
import { endOfTime, performance } from "./clock.ts"
import { errors } from "./console.ts"
import { bringLanguages } from "./languages.ts"
import { recording } from "./recorded.ts"

declare const print: (text: string) => void
declare const HermesInternal: {
  readonly enablePromiseRejectionTracker: (options: object) => void
}

// The engine waits up to two seconds before it reports a rejection, which may then be listed with a later screen.
HermesInternal.enablePromiseRejectionTracker({
  allRejections: true,
  onUnhandled: (_: number, error: unknown) => errors.push(error)
})
bringLanguages()

const say = (reads: string, wrong: ReadonlyArray<unknown>) => {
  const texts = wrong.map((error) => String(error instanceof Error ? error.stack : error))
  print(JSON.stringify({ reads, wrong: texts } satisfies OpenedScreen))
}

/**
 * Opens each screen at the time at which it was opened in the recording. Prints what it reads, and what went wrong since
 * the last one.
 */
const openAll = async () => {
  const phone = new Phone("", recording.service, null, undefined, new Map(recording.secrets))
  for (const { absence, address, openedAt, readAt } of recording.screens) {
    await phone.waitForTimeout(openedAt - performance.now())
    if (absence > 0) await phone.leaveFor(absence)
    phone.followLink(address)
    await phone.waitForTimeout(readAt - performance.now())
    say(phone.reading(), [...phone.failures.splice(0), ...errors.splice(0)])
  }
}

void openAll()
  .catch((error) => say("", error.errors ?? [error]))
  .finally(endOfTime)
