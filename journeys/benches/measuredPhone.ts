import * as Effect from "effect/Effect"
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import type { Page } from "playwright-core"
import type { Computer } from "../../sandbox/computers/computer.ts"
import { OFFICE_COMPUTER } from "../../sandbox/computers/computerIdentity.ts"
import { openComputer } from "../../sandbox/computers/openComputer.ts"
import { startTestSandbox, type TestSandboxOptions } from "../../sandbox/computers/sandbox.testing.ts"
import { atomically, openStore } from "../../sandbox/store.ts"
import { bundle } from "../../scripts/bundle.ts"
import { openBrowser } from "../../scripts/chromium.ts"
import { signInAndPairBy } from "../kit/pairing.ts"
import { runSandbox } from "../kit/runSandbox.ts"

interface MeasuredPhoneOptions extends Omit<TestSandboxOptions, "folder"> {
  /** Adds to the data of the office's computer before it starts, such as a file or the steps of old conversations. */
  readonly write?: (computer: Computer) => void
}

/** The internals of Playwright's `Page` that are used below. */
interface DrivenPage {
  readonly _connection: {
    readonly toImpl: (page: Page) => {
      readonly delegate: {
        readonly _mainFrameSession: {
          readonly _client: { readonly send: (method: string) => Promise<unknown> }
        }
      }
    }
  }
}

/** A phone that shows the conversations of a computer in this process. */
export const startMeasuredPhone = async ({ write, ...options }: MeasuredPhoneOptions) => {
  const folder = mkdtempSync(path.join(tmpdir(), "veskora-bench-"))
  if (write !== undefined) {
    await (await startTestSandbox({ folder, ...options })).stop()
    const store = openStore(folder)
    atomically(store, () => write(openComputer(store, folder, OFFICE_COMPUTER)))
    store.close()
  }
  const { office, stop: stopComputer } = await startTestSandbox({ folder, ...options })
  // The app and the account it signs in to.
  const served = await runSandbox(await bundle("web"))
  const browser = await openBrowser()
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, locale: "zh-CN" })
  page.setDefaultTimeout(60_000)
  const devTools = await page.context().newCDPSession(page)
  await devTools.send("Performance.enable", { timeDomain: "threadTicks" })
  /** The processor time that the page has taken so far, in milliseconds. */
  const workSoFar = async (): Promise<number> => {
    const { metrics } = await devTools.send("Performance.getMetrics")
    return metrics.find(({ name }) => name === "TaskDuration")!.value * 1000
  }
  return {
    page,
    office,
    /** Signs in on a new phone, and goes on to the list of the computer's conversations. */
    openApp: async () => {
      await page.goto(served.ready.app)
      await signInAndPairBy(page, served.ready, (await Effect.runPromise(office.state)).pairingLink!)
    },
    /** An older phone has a processor about a quarter as fast as the one that this runs on. */
    slowDown: (times: number) => devTools.send("Emulation.setCPUThrottlingRate", { rate: times }),
    /**
     * The processor time that the page takes within so many milliseconds. What else the machine does hardly changes it; frames
     * that are dropped, and times by the clock, depend on that.
     */
    workWithin: async (milliseconds: number): Promise<number> => {
      const before = await workSoFar()
      await page.waitForTimeout(milliseconds)
      return (await workSoFar()) - before
    },
    /**
     * Stops the browser from copying every message of a computer to Playwright. Copying a long one takes the page more time
     * than all that the app does with it. No page can be opened afterwards.
     */
    stopCopyingMessages: async () => {
      // Playwright has no official way to do this.
      const { _connection: connection } = page as unknown as DrivenPage
      await connection.toImpl(page).delegate._mainFrameSession._client.send("Network.disable")
    },
    stop: async () => {
      await browser.close()
      await served.stop()
      await stopComputer()
      rmSync(folder, { recursive: true, force: true })
    }
  }
}
