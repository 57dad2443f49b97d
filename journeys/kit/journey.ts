import { mkdirSync } from "node:fs"
import * as path from "node:path"
import type { Page } from "playwright-core"
import { beforeEach, inject, test, type TestOptions } from "vitest"
import type { SandboxReady } from "../../sandbox/startSandbox.ts"
import { Phone } from "../phone/phone.ts"
import { LaidOutScreen } from "../phone/picture/laidOutScreen.ts"
import type { Screen, Surroundings } from "../phone/screen.ts"
import type { Acts } from "./acts.ts"
import type { AnyPhone } from "./anyPhone.ts"
import { Devices, type ScreenSize } from "./devices.ts"
import { runSandbox } from "./runSandbox.ts"
import { consoleOf } from "./sandboxConsole.ts"

const root = path.join(import.meta.dirname, "../..")

const PHONE = { width: 390, height: 844 }
const TABLET = { width: 1180, height: 820 }

interface Cleanup {
  readonly onCleanup: (cleanup: () => Promise<void>) => void
}

/**
 * The port of the last file's sandbox. It is used again, because browsers keep the app's compiled code for each address.
 */
let lastPort: string | undefined

/** How each sandbox is started anew, at the same address and with nothing in it. */
const restarts = new WeakMap<SandboxReady, () => Promise<void>>()

/** A sandbox for all journeys of a file: sandbox/README.md has the options. */
export const startSandbox = async (
  { onCleanup }: Cleanup,
  ...options: ReadonlyArray<string>
): Promise<SandboxReady> => {
  const start = (...more: ReadonlyArray<string>) => runSandbox(inject("app"), ...options, ...more)
  const startAt = (port: string | undefined) =>
    port === undefined
      ? start()
      : // Another program may have the port by now.
        start("--port", port).catch(() => start())
  const port = lastPort
  lastPort = undefined
  let running = await startAt(port)
  const sandbox = { ...running.ready }
  const stop = async () => {
    await running.stop()
    return new URL(sandbox.app).port
  }
  restarts.set(sandbox, async () => {
    running = await startAt(await stop())
    Object.assign(sandbox, running.ready)
  })
  onCleanup(async () => void (lastPort = await stop()))
  return sandbox
}

/** The test, whose result is known only when its pages are put away. */
interface Task {
  readonly name: string
  readonly result?: { readonly state: string }
}

/**
 * Fails a journey in which the phone asked a computer the same thing twice though the user did nothing in between: over the
 * relay, a long text can cost minutes of mobile data.
 */
const failIfAskedTwice = async (
  { sandbox, task }: { readonly sandbox: SandboxReady; readonly task: Task },
  since: number,
  acts: Acts
) => {
  if (task.result?.state === "fail") return
  const repeated = (await consoleOf(sandbox).repetitions()).filter(
    ({ afterMs, at }) => at >= since && !acts.hasBetween(at - afterMs, at)
  )
  if (repeated.length === 0) return
  const lines = repeated.map(
    ({ afterMs, call, input }) => `${call} ${JSON.stringify(input)}, again after ${afterMs} ms`
  )
  throw new Error(`A computer was asked the same thing twice within half a second:\n${lines.join("\n")}`)
}

/**
 * A journey that failed halfway may have left a computer asleep, or an agent waiting for an answer. When the journey is tried again,
 * that must not make it fail, nor the next ones.
 */
const leaveWell = (sandbox: SandboxReady) => () => restarts.get(sandbox)!()

const openApp = async (
  { devices, sandbox, task }: { devices: Devices; sandbox: SandboxReady; task: Task },
  { onCleanup }: Cleanup,
  size: ScreenSize
): Promise<Page> => {
  const { acts, page, putAway } = await devices.take(size, sandbox.app)
  const errors: Array<Error> = []
  const since = Date.now()
  page.on("pageerror", (error) => errors.push(error))
  onCleanup(async () => {
    const hasFailed = task.result?.state === "fail"
    if (hasFailed) {
      const picture = path.join(root, ".cache/journeys", `${task.name}.png`)
      mkdirSync(path.dirname(picture), { recursive: true })
      await page.screenshot({ path: picture })
      console.log(`What the page showed last: ${picture}`)
    }
    await putAway(!hasFailed)
    if (errors.length > 0) throw new AggregateError(errors, `Nothing caught: ${errors.join("; ")}`)
    await failIfAskedTwice({ sandbox, task }, since, acts)
  })
  await page.goto(sandbox.app)
  return page
}

/** Tells the page that it has been hidden, or is visible again, as a browser does. */
const showPage = (page: Page, state: "hidden" | "visible") =>
  page.evaluate((visibilityState) => {
    Object.defineProperty(document, "visibilityState", { value: visibilityState, configurable: true })
    document.dispatchEvent(new Event("visibilitychange"))
  }, state)

/**
 * A test that does what a lawyer does. Each file has a sandbox of its own, with nothing in it yet;
 * each journey that asks for `phone` or `tablet` gets a new device on which the app was just opened.
 */
export const journey = test
  .extend("sandbox", { scope: "file" }, ({}, fixture) => startSandbox(fixture))
  /** The browsers that the journeys of many files share. */
  .extend("usualDevices", { scope: "worker" }, ({}, { onCleanup }) => {
    const devices = new Devices()
    onCleanup(() => devices.end())
    return devices
  })
  .extend("devices", { scope: "file" }, ({ usualDevices }) => usualDevices)
  .extend("phone", ({ devices, onTestFailed, sandbox, task }, fixture) => {
    onTestFailed(leaveWell(sandbox))
    return openApp({ devices, sandbox, task }, fixture, PHONE)
  })
  .extend("tablet", ({ devices, onTestFailed, sandbox, task }, fixture) => {
    onTestFailed(leaveWell(sandbox))
    return openApp({ devices, sandbox, task }, fixture, TABLET)
  })
  /** Reads what was copied last on the phone. */
  .extend("copied", async ({ phone }) => {
    await phone.context().grantPermissions(["clipboard-read", "clipboard-write"])
    return () => phone.evaluate(() => navigator.clipboard.readText())
  })
  .extend("askedElsewhere", async ({ phone }) => {
    const asked: Array<string> = []
    phone.on("request", (request) => asked.push(request.url()))
    return () => asked.filter(isElsewhere)
  })
  .extend("leaveFor", async ({ phone }) => {
    let hasClock = false
    return async (milliseconds: number) => {
      // Installed a second time, the clock would go back to the present.
      if (!hasClock) await phone.clock.install()
      hasClock = true
      await showPage(phone, "hidden")
      // Time for what the app saves, and for a new start.
      await phone.waitForTimeout(500)
      await phone.clock.fastForward(milliseconds)
      await phone.waitForTimeout(1000)
      await phone.waitForLoadState()
      await showPage(phone, "visible").catch(async () => {
        // A busy phone starts the app anew only now.
        await phone.waitForLoadState()
        await showPage(phone, "visible")
      })
    }
  })

const isElsewhere = (address: string) => !/^(?:data|blob|file):|^\w+:\/\/127\.0\.0\.1[:/]/.test(address)

type StepsOn<Device> = (given: {
  readonly phone: Device
  readonly copied: () => Promise<string>
  /** Every address outside of the sandbox that the phone has asked. */
  readonly askedElsewhere: () => ReadonlyArray<string>
  /** Puts the phone into the pocket for so many milliseconds, as its clock says. */
  readonly leaveFor: (milliseconds: number) => Promise<void>
  readonly sandbox: SandboxReady
}) => Promise<void>

const isForAndroid = inject("phoneApp") !== undefined

/** Gives the text of the QR code that the phone's camera sees. */
type CodeInView = (sandbox: SandboxReady) => Promise<string>

const journeyOnAndroid = test
  .extend("sandbox", { scope: "file" }, ({}, fixture) => startSandbox(fixture))
  .extend("codeInView", async (): Promise<string | null> => null)
  .extend("openScreen", async (): Promise<((around: Surroundings) => Screen) | undefined> => undefined)
  .extend("phone", ({ codeInView, onTestFailed, openScreen, sandbox, task }, { onCleanup }) => {
    onTestFailed(leaveWell(sandbox))
    const phone = new Phone(inject("phoneApp"), sandbox.app, codeInView, openScreen)
    const since = Date.now()
    onCleanup(async () => {
      if (task.result?.state === "fail") console.log(`What the phone's screen read last: ${phone.reading()}`)
      phone.throwAway()
      await failIfAskedTwice({ sandbox, task }, since, phone.acts)
    })
    return phone
  })
  .extend(
    "copied",
    async ({ phone }) =>
      () =>
        Promise.resolve(phone.clipboard)
  )
  .extend(
    "askedElsewhere",
    async ({ phone }) =>
      () =>
        phone.network.asked.filter(isElsewhere)
  )
  .extend("leaveFor", async ({ phone }) => phone.leaveFor)

const madeOnBoth = new Set<string>()
if (isForAndroid) beforeEach(({ skip, task }) => skip(!madeOnBoth.has(task.name), "Only a browser does it."))

/** Makes a journey in a browser, and also with the app for Android. Its steps can only use what `AnyPhone` has. */
export const onBoth =
  (inBrowser: typeof journey, codeInView?: CodeInView, withPhone = journeyOnAndroid) =>
  (name: string, steps: StepsOn<AnyPhone>, options: TestOptions = {}) => {
    madeOnBoth.add(name)
    const onAndroid = codeInView
      ? withPhone.extend("codeInView", ({ sandbox }): Promise<string | null> => codeInView(sandbox))
      : withPhone
    if (isForAndroid) onAndroid(name, options, steps)
    else inBrowser(name, options, steps)
  }

export const journeyOnBoth = onBoth(journey)

/** Like `journeyOnBoth`, with a sandbox that is started with these options: sandbox/README.md. */
export const journeyIn = (...options: ReadonlyArray<string>) =>
  onBoth(
    journey.extend("sandbox", { scope: "file" }, ({}, fixture) => startSandbox(fixture, ...options)),
    undefined,
    journeyOnAndroid.extend("sandbox", { scope: "file" }, ({}, fixture) => startSandbox(fixture, ...options))
  )

/** Makes a journey about something that only Android does to an app. */
export const journeyOnAndroidAlone = (name: string, steps: StepsOn<Phone>) => {
  madeOnBoth.add(name)
  journeyOnAndroid.skipIf(!isForAndroid)(name, steps)
}

/** About how wide a character is, in units of its size. No journey depends on the exact width. */
const aboutAsWide = (character: string) => (character < "\u2000" ? 0.55 : 1)

type StepsWithRealLists<Device> = (given: {
  readonly phone: Device
  readonly sandbox: SandboxReady
  /** Scrolls the longest list by so many points. */
  readonly drag: (distance: number) => Promise<void>
}) => Promise<void>

/**
 * A journey on Android where every view has its real size and place, which takes longer. Lists then drop the rows that are
 * far away.
 */
export const journeyWithRealLists = (name: string, steps: StepsWithRealLists<Phone>) => {
  madeOnBoth.add(name)
  journeyOnAndroid
    .extend("openScreen", async () => (around: Surroundings) => new LaidOutScreen(around, aboutAsWide))
    .skipIf(!isForAndroid)(name, ({ phone, sandbox }) =>
    steps({ phone, sandbox, drag: (distance) => (phone.screen as LaidOutScreen).drag(distance) })
  )
}

/** Like `journeyWithRealLists`, but made in browsers too, where lists are always real. */
export const journeyWithRealListsOnBoth = (name: string, steps: StepsWithRealLists<AnyPhone>) => {
  if (isForAndroid) return journeyWithRealLists(name, steps)
  madeOnBoth.add(name)
  journey(name, ({ phone, sandbox }) =>
    steps({
      phone,
      sandbox,
      drag: async (distance) => {
        const { height, width } = phone.viewportSize()!
        await phone.mouse.move(width / 2, height / 2)
        await phone.mouse.wheel(0, distance)
        // The list rolls on for a moment.
        await phone.waitForTimeout(500)
      }
    })
  )
}
