import { mkdtempSync } from "node:fs"
import { readFile, writeFile } from "node:fs/promises"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { fileURLToPath } from "node:url"
import { Acts } from "../kit/acts.ts"
import type { AnyPhone, ChosenFile } from "../kit/anyPhone.ts"
import { awaitedLater } from "../kit/awaitedLater.ts"
import { FRAME_MS, Screen, type Surroundings } from "./screen.ts"
import { readingOf, searchOn } from "./search.ts"
import { startApp } from "./startApp.ts"
import type { Access, Guarded } from "./system/access.ts"
import { openDatabases } from "./system/databases.ts"
import { openStorage } from "./system/files.ts"
import { PhonesLateFiles } from "./system/lateFiles.ts"
import { Network } from "./system/network.ts"
import { openMicrophone } from "./system/recorder.ts"
import { Updates } from "./system/updates.ts"
import { PATIENCE_MS, until } from "./until.ts"

interface Chooser {
  readonly setFiles: (files: ChosenFile | Array<ChosenFile>) => Promise<void>
}

interface Given {
  readonly suggestedFilename: () => string
  readonly path: () => Promise<string>
}

interface Events {
  readonly filechooser: Chooser
  readonly download: Given
}

/** What the app asks the system for when it starts. */
interface Display {
  readonly width: number
  readonly height: number
  readonly colorScheme: "light" | "dark"
  /** How much larger the user has made the letters of all apps. */
  readonly fontScale?: number
}

/** Kept from the start, because in the phones' own engine the app's `Date` replaces this one. */
const { now: systemTime } = Date

/** A phone with the app for Android on it: the very code, on stand-ins for what the system does. */
export class Phone implements AnyPhone {
  readonly #bundle: string
  readonly #codeInView: string | null
  readonly #openScreen: (surroundings: Surroundings) => Screen
  readonly #root = mkdtempSync(path.join(tmpdir(), "veskora-phone-"))
  readonly #waiting = new Map<keyof Events, (event: never) => void>()
  #app: ReturnType<typeof startApp> | undefined
  readonly #emit = (event: string, ...parts: ReadonlyArray<unknown>) => this.#app?.emit(event, ...parts)

  /** The system keeps pictures from the net on the phone, by their addresses. */
  readonly #loaded = new Map<string, Buffer>()

  /** A picture or video, from wherever the app has it. Null where there is none. */
  readonly load = async (address: string): Promise<Buffer | null> => {
    if (address.startsWith("file:")) return readFile(fileURLToPath(address)).catch(() => null)
    const known = this.#loaded.get(address)
    if (known !== undefined) return known
    const answer = await this.network.fetch(address).catch(() => undefined)
    if (!answer?.ok) return null
    const picture = Buffer.from(await answer.arrayBuffer())
    this.#loaded.set(address, picture)
    return picture
  }

  readonly storage = openStorage(this.#root)
  readonly databases = openDatabases(this.storage.databases)
  readonly microphone = openMicrophone(this.storage)
  readonly lateFiles = new PhonesLateFiles()
  /** What the app has in the system's safe. */
  readonly secrets: Map<string, string>
  readonly network = new Network(this.#emit)
  readonly updates: Updates
  screen!: Screen
  readonly failures: Array<unknown> = []
  readonly acts = new Acts()
  /** The pages that the app has had other apps open. */
  readonly visited: Array<string> = []
  /** The names of the files that have left the app. */
  readonly given: Array<string> = []
  /** Whether the user cancels when the app next asks for a folder. */
  turnsBack = false
  /** The folder that she chose last, or will choose. */
  folder: string | null = null
  /** The version of Android's interface for apps. The app reads it when it starts. */
  systemVersion = 36
  /** A cloud drive ends each document after so many bytes, as if that were all. */
  documentBytes = Infinity
  /** How many pictures of the gallery find room on the phone. */
  roomForPictures = Infinity
  clipboard = ""
  /** What the app has had a screen reader say, and how each alert that it showed begins. */
  readonly spoken: Array<string> = []
  readonly #alerts = new Set<string>()
  /** The video decoders that the app holds, to play videos or to make pictures of them. */
  readonly decoders = new Set<object>()
  /** The link that started the app. */
  startedBy: string | null = null
  /** The latest link to the app, until the app clears it. */
  link: string | null = null

  /** What the user allows the app. She can change it in the settings. */
  readonly access: Record<Guarded, Access> = { camera: "allowed", microphone: "allowed" }

  display: Display = { width: 390, height: 844, colorScheme: "light" }

  #absent = 0
  readonly now = () => systemTime() + this.#absent

  constructor(
    bundle: string,
    service: string,
    codeInView: string | null = null,
    openScreen = (surroundings: Surroundings) => new Screen(surroundings),
    secrets = new Map<string, string>()
  ) {
    this.secrets = secrets
    this.#openScreen = openScreen
    this.#bundle = bundle
    this.updates = new Updates(service, this.network.fetch)
    this.#codeInView = codeInView
    this.#start(null)
  }

  #start(link: string | null) {
    this.startedBy = link
    this.link = link
    this.isAway = false
    this.restart()
  }

  /** Starts the app again. The system keeps running, and still has the link that started the app. */
  readonly restart = () => {
    this.acts.note()
    this.#end()
    this.screen = this.#openScreen({
      window: () => this.display,
      emit: this.#emit,
      load: this.load,
      alert: (firstWords) => void this.#alerts.add(firstWords),
      codeInView: this.#codeInView
    })
    this.#app = startApp(this.#bundle, this)
    this.openWindow()
  }

  /** The app starts itself anew. The system first takes it from the screen, as when the user leaves. */
  readonly startAnew = () => {
    this.#emit("appStateDidChange", { app_state: "background" })
    this.closeWindow()
    this.restart()
  }

  hasWindow = false
  readonly openWindow = () => {
    this.acts.note()
    this.hasWindow = true
    this.#app?.openWindow()
  }
  /** Behind another app, the system may close the window and keep the rest of the app. */
  readonly closeWindow = () => {
    this.hasWindow = false
    this.#app?.closeWindow()
  }

  /** The system may close a window and open it again at any time, whatever the app is doing. */
  readonly recreateActivity = () => {
    this.closeWindow()
    this.openWindow()
  }

  #end() {
    this.#app?.stop()
    this.#app = undefined
    this.decoders.clear()
    this.network.endApp()
    this.databases.letGo()
    this.microphone.letGo()
  }

  /** Deletes all files of the phone. Throws if the app left an error uncaught, a decoder open or an alert unsaid. */
  readonly throwAway = () => {
    const players = this.screen
      .seen()
      .filter(({ view }) => view.kind.startsWith("ViewManagerAdapter_ExpoVideo"))
    const unseen = this.decoders.size - players.length
    if (unseen > 0) this.failures.push(new Error(`${unseen} decoders are held, and show nothing.`))
    this.#end()
    this.storage.remove()
    const { failures } = this
    if (failures.length > 0) throw new AggregateError(failures, `Nothing caught: ${failures.join("; ")}`)
    const unheard = [...this.#alerts].filter((words) => !this.spoken.some((text) => text.includes(words)))
    if (unheard.length > 0) throw new Error(`Who listens to the screen was not told: ${unheard.join("; ")}`)
  }

  /** What the screen reads, for whoever wonders why a journey failed. */
  readonly reading = () => readingOf(this.screen)

  readonly letUserChoose = () =>
    new Promise<ReadonlyArray<ChosenFile>>((resolve) =>
      this.#happens("filechooser", { setFiles: async (files) => resolve([files].flat()) })
    )

  /** A file, or a text without a name, that leaves the app. */
  readonly give = (name: string, bytes: Uint8Array) => {
    this.given.push(path.basename(name))
    const copy = path.join(this.#root, `given-${Date.now()}`)
    const written = writeFile(copy, bytes)
    this.#happens("download", {
      suggestedFilename: () => path.basename(name),
      path: () => written.then(() => copy)
    })
  }

  /** Like `give`, but by way of the system's share sheet, which does not open for an app in the background. */
  readonly share: Phone["give"] = (...shared) => {
    if (!this.isAway) this.give(...shared)
  }

  #happens<Name extends keyof Events>(name: Name, event: Events[Name]) {
    this.#waiting.get(name)?.(event as never)
  }

  readonly waitForEvent = <Name extends keyof Events>(name: Name) =>
    awaitedLater(
      new Promise<Events[Name]>((resolve, reject) => {
        const late = setTimeout(() => reject(new Error(`No ${name} came of it.`)), PATIENCE_MS)
        this.#waiting.set(name, (event) => {
          clearTimeout(late)
          this.#waiting.delete(name)
          resolve(event)
        })
      })
    )

  readonly goto = async (address: string) => {
    const { pathname, search } = new URL(address)
    this.#start(pathname + search === "/" ? null : `veskora:/${pathname}${search}`)
  }
  /** Another app opens a link while this one runs. */
  readonly followLink = (address: string) => {
    this.acts.note()
    this.link = `veskora://${address}`
    this.#emit("url", { url: this.link })
  }
  /**
   * The system's back button. It closes the topmost window; if there is none, the app goes back. On a real phone, the first press
   * may only hide the keyboard, which is left out here.
   */
  readonly goBack = async () => {
    this.acts.note()
    if (!this.screen.closeTopWindow()) this.#emit("hardwareBackPress")
  }
  /** True while another app is in front. */
  isAway = false
  /** She turns to another app, and back to this one. */
  readonly leave = () => {
    this.isAway = true
    this.#emit("appStateDidChange", { app_state: "background" })
    this.screen.keyboard.goUnseen()
  }
  readonly comeBack = () => {
    this.acts.note()
    this.isAway = false
    this.#emit("appStateDidChange", { app_state: "active" })
  }

  /** Puts the phone into the pocket. There is time for what the app saves, and for a new start. */
  readonly leaveFor = async (milliseconds: number) => {
    this.leave()
    await this.waitForTimeout(500)
    this.#absent += milliseconds
    this.comeBack()
    await this.waitForTimeout(500)
  }
  /** Changes the display of the running app, such as the size of all letters. */
  readonly changeDisplay = (change: Partial<Display>) => {
    this.display = { ...this.display, ...change }
    const { fontScale = 1, height, width } = this.display
    const pixels = { width, height, scale: 1, fontScale, densityDpi: 160 }
    this.#emit("didUpdateDimensions", { windowPhysicalPixels: pixels, screenPhysicalPixels: pixels })
  }
  readonly #typing = () => until(this.screen.keyboard.field, () => "No field has the keyboard.")
  readonly keyboard = {
    press: async (key: "Enter" | "Escape" | "ArrowLeft" | "Backspace") => {
      this.acts.note()
      const { keyboard } = this.screen
      if (key === "Escape") await this.goBack()
      else if (key === "Enter") keyboard.submit()
      else if (key === "Backspace") keyboard.erase(await this.#typing())
      else keyboard.moveCaret(await this.#typing(), -1)
      await this.waitForTimeout(FRAME_MS)
    },
    type: async (text: string) => {
      this.screen.keyboard.type(await this.#typing(), text)
      // If the caller does not wait for this, the app hears of the next key together with this one.
      await this.waitForTimeout(FRAME_MS)
    },
    undo: async () => {
      this.screen.keyboard.undo(await this.#typing())
      await this.waitForTimeout(FRAME_MS)
    },
    /** Spells a word that stands in the field until another one is typed in its place. */
    compose: async (letters: string) => {
      for (const letter of letters) {
        this.screen.keyboard.compose(await this.#typing(), letter)
        // Nobody types faster, and the field has the app's answer by then.
        await this.waitForTimeout(5 * FRAME_MS)
      }
    }
  }
  /** Pastes a picture where the caret stands. The system puts a copy of it into the cache. */
  readonly paste = async ({ buffer, name }: ChosenFile) => {
    const copy = this.storage.newCacheFile("", `${Date.now()}_${name}`, buffer)
    this.screen.pastePictures(await this.#typing(), [copy])
  }
  readonly touchscreen = {
    tap: (x: number, y: number) => {
      this.acts.note()
      return this.screen.tap({ x, y })
    }
  }
  readonly waitForTimeout = (milliseconds: number) =>
    new Promise<void>((resolve) => setTimeout(resolve, milliseconds))
  readonly context = () => ({
    setOffline: async (isOffline: boolean) => this.network.setOnline(!isOffline)
  })

  readonly #search = searchOn(this)
  readonly getByRole = (...sought: Parameters<AnyPhone["getByRole"]>) => this.#search.getByRole(...sought)
  readonly getByText: AnyPhone["getByText"] = (...sought) => this.#search.getByText(...sought)
  readonly getByTestId: AnyPhone["getByTestId"] = (id) => this.#search.getByTestId(id)
}
