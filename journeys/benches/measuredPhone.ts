import * as Effect from "effect/Effect"
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import type { Page } from "playwright-core"
import { Computer } from "../../sandbox/computers/computer.ts"
import { OFFICE_COMPUTER } from "../../sandbox/computers/computerIdentity.ts"
import { startTestSandbox, type TestSandboxOptions } from "../../sandbox/computers/sandbox.testing.ts"
import { atomically, openStore } from "../../sandbox/store.ts"
import { bundle } from "../../scripts/bundle.ts"
import { openBrowser } from "../../scripts/chromium.ts"
import { signInAndPairBy } from "../kit/pairing.ts"
import { runSandbox } from "../kit/runSandbox.ts"

interface MeasuredPhoneOptions extends Omit<TestSandboxOptions, "folder"> {
  /** Writes down more of the office's past while its computer rests. */
  readonly write?: (computer: Computer) => void
}

/** What the driver, which runs in this process, knows of a page. */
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
    atomically(store, () => write(new Computer(store, folder, OFFICE_COMPUTER)))
    store.close()
  }
  const { office, stop: stopComputer } = await startTestSandbox({ folder, ...options })
  // The app and the account it signs in to.
  const served = await runSandbox(await bundle("web"))
  const browser = await openBrowser()
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, locale: "zh-CN" })
  page.setDefaultTimeout(60_000)
  const devTools = await page.context().newCDPSession(page)
  return {
    page,
    office,
    /** From the first screen of a new phone to the list of the computer's conversations. */
    openApp: async () => {
      await page.goto(served.ready.app)
      await signInAndPairBy(page, served.ready, (await Effect.runPromise(office.state)).pairingLink!)
    },
    /** An older phone has a processor about a quarter as fast as the one that this runs on. */
    slowDown: (times: number) => devTools.send("Emulation.setCPUThrottlingRate", { rate: times }),
    /**
     * Every message of a computer is also copied for the program that drives the browser, in the page's own time: a long
     * one costs more than all that the app does with it. From now on none is. No page can be opened after that.
     */
    stopCopyingMessages: async () => {
      // The driver has no official way to say so.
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
