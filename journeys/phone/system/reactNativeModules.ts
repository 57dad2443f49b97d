import type { Phone } from "../phone.ts"
import type { View } from "../view.ts"
import { sizeOf } from "./pictures.ts"
import { quiet, systemModule } from "./systemModule.ts"

const BUTTONS = { buttonPositive: -1, buttonNegative: -2, buttonNeutral: -3 }
const DIALOG = { buttonClicked: "buttonClicked", dismissed: "dismissed", ...BUTTONS }

type DialogWords = Partial<Record<"title" | "message" | keyof typeof BUTTONS, string>> & {
  readonly cancelable?: boolean
}

const textView = (text: string): View => ({ tag: 0, kind: "RCTText", props: { text }, children: [] })

/** Nobody answers a dialog before she has read it. The app counts no press that comes sooner. */
const READING_MS = 400

type TellAnswer = (action: string, button?: number) => void

/**
 * Shows a dialog of the system's own. The way back closes it only if it is `cancelable`. The returned function closes it
 * without an answer, if it is still open.
 */
export const showDialog =
  ({ screen }: Phone) =>
  (words: DialogWords, _onError: unknown, tell: TellAnswer): (() => void) => {
    let isOpen = true
    const read = new Promise((resolve) => setTimeout(resolve, READING_MS))
    const answer = (...action: Parameters<TellAnswer>) => {
      if (!isOpen) return
      isOpen = false
      screen.closeDialog(dialog)
      tell(...action)
    }
    const buttons = Object.entries(BUTTONS).flatMap(([name, key]): ReadonlyArray<View> => {
      const text = words[name as keyof typeof BUTTONS]
      if (!text) return []
      const onTouch = () => read.then(() => answer(DIALOG.buttonClicked, key))
      return [{ tag: 0, kind: "Button", props: { role: "button" }, children: [textView(text)], onTouch }]
    })
    const texts = [words.title, words.message].filter(Boolean).map((text) => textView(text!))
    const dialog: View = {
      tag: 0,
      kind: "AlertDialog",
      props: { role: "alertdialog" },
      children: [...texts, ...buttons],
      onTouch: () => words.cancelable && read.then(() => answer(DIALOG.dismissed))
    }
    screen.showDialog(dialog)
    return () => answer(DIALOG.dismissed)
  }

/** Android has one dialog for an app: the next one closes it. One that comes while another app is in front never shows. */
const showDialogOfApp = (phone: Phone) => {
  let closeOpen = () => {}
  return (...dialog: Parameters<ReturnType<typeof showDialog>>) => {
    if (phone.isAway) return
    closeOpen()
    closeOpen = showDialog(phone)(...dialog)
  }
}

const constantsOf = ({
  display: { fontScale = 1, height, width },
  systemVersion
}: Phone): Readonly<Record<string, object>> => {
  const display = { width, height, scale: 1, fontScale, densityDpi: 160 }
  return {
    PlatformConstants: {
      Version: systemVersion,
      isTesting: false,
      reactNativeVersion: { major: 0, minor: 88, patch: 2, prerelease: null }
    },
    DeviceInfo: { Dimensions: { window: display, screen: display }, isEdgeToEdge: true },
    DialogManagerAndroid: DIALOG,
    AppState: { initialAppState: "active" },
    SourceCode: { scriptURL: "file:///app.bundle" },
    RNCSafeAreaContext: {
      initialWindowMetrics: {
        insets: { top: 40, right: 0, bottom: 24, left: 0 },
        frame: { x: 0, y: 0, width, height }
      }
    }
  }
}

/** Only programs for developers have these, or a library that this app does without. */
const ABSENT = new Set(["EXDevLauncher", "ExpoGo", "RNEdgeToEdge"])

/** What the app's framework asks of the system, by the names of its modules. */
export const reactNativeModules = (phone: Phone) => {
  const constants = constantsOf(phone)
  const modules: Readonly<Record<string, object>> = {
    NativeDOMCxx: phone.screen.tree,
    AccessibilityInfo: { announceForAccessibility: (text: string) => void phone.spoken.push(text) },
    Appearance: { getColorScheme: () => phone.display.colorScheme },
    RNGestureHandlerModule: { installUIRuntimeBindings: () => true },
    NativeMicrotasksCxx: { queueMicrotask },
    NativePerformanceCxx: { now: () => performance.now(), timeOrigin: () => performance.timeOrigin },
    WebSocketModule: phone.network.socketModule,
    Networking: phone.network.requestModule(phone.load),
    DialogManagerAndroid: { showAlert: showDialogOfApp(phone) },
    ImageLoader: {
      getSize: async (address: string) => {
        const picture = await phone.load(address)
        if (picture === null) throw new Error("Failed to get the size of the image")
        return sizeOf(picture)
      }
    },
    ShareModule: {
      share: async ({ message }: { readonly message: string }) => {
        phone.share("", Buffer.from(message))
        return { action: "sharedAction" }
      }
    },
    IntentAndroid: {
      getInitialURL: async () => phone.startedBy,
      openURL: async (address: string) => void phone.visited.push(address),
      openSettings: async () => phone.leave()
    }
  }
  return (name: string): object | null =>
    ABSENT.has(name)
      ? null
      : systemModule({ getConstants: () => constants[name] ?? {}, ...modules[name] }, quiet)
}
