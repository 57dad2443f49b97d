import { randomUUID } from "node:crypto"
import { evaluate } from "./engine/evaluate.ts"
import type { Phone } from "./phone.ts"
import { expoModules } from "./system/expoModules.ts"
import { reactNativeModules } from "./system/reactNativeModules.ts"
import { EventEmitter, SharedObject } from "./system/sharedObject.ts"
import { quiet, systemModule } from "./system/systemModule.ts"

/** A value for animations. On a phone another thread holds it. */
const animatedValue = (_thread: unknown, { value: initial }: { readonly value: unknown }) => {
  let value = initial
  const set = (next: unknown) => void (value = typeof next === "function" ? next(value) : next)
  return {
    get value() {
      return value
    },
    set value(next) {
      value = next
    },
    get: () => value,
    set,
    modify: set,
    addListener: () => {},
    removeListener: () => {}
  }
}

interface Held {
  readonly value: unknown
}

const hold = (value?: unknown): Held => ({ value })

/** Hands values from the app's thread to the one for animations. Here both are the same, so the values go as they are. */
const worklets = {
  getStaticFeatureFlag: () => false,
  createSerializableArray: (items: ReadonlyArray<Held>) => hold(items.map(({ value }) => value)),
  createSerializableObject: (_parts: object, _isKept: boolean, whole: object) => hold(whole),
  createShareable: (_thread: unknown, initial: Held) => initial
}

interface Callable {
  readonly runApplication: (name: string, options: object) => void
  readonly emit: (event: string, ...parts: ReadonlyArray<unknown>) => void
}

/** Starts the app among what a phone has for it. */
export const startApp = (bundle: string, phone: Phone) => {
  const { failures, screen } = phone
  let isEnded = false
  /** The number of the window that the app draws into. */
  let window = -9
  let closeWindow = (_window: number): void => {}
  const callable = new Map<string, () => Callable>()
  const timers = new Set<NodeJS.Timeout>()
  const modules = new Map(
    Object.entries(expoModules(phone)).map(([name, module]) => [
      name,
      systemModule(module instanceof EventEmitter ? module : Object.assign(new EventEmitter(), module))
    ])
  )
  const reactNativeModule = reactNativeModules(phone)

  const timer =
    (start: typeof setTimeout | typeof setInterval) =>
    (work: () => void, after?: number): NodeJS.Timeout => {
      const started = start(() => {
        if (start === setTimeout) timers.delete(started)
        work()
      }, after)
      timers.add(started)
      // Something that ends after the app may still start a timer, and an interval would run for ever.
      if (isEnded) clearTimeout(started)
      return started
    }
  const clearTimer = (started: NodeJS.Timeout | undefined) => {
    clearTimeout(started)
    if (started !== undefined) timers.delete(started)
  }

  const surroundings = {
    // A copy, because the app puts its own functions into it: they would keep the app in memory after its end.
    console: { ...console },
    queueMicrotask,
    setTimeout: timer(setTimeout),
    setInterval: timer(setInterval),
    setImmediate: (work: () => void) => setImmediate(() => isEnded || work()),
    clearTimeout: clearTimer,
    clearInterval: clearTimer,
    clearImmediate,
    requestAnimationFrame: (draw: (now: number) => void) =>
      timer(setTimeout)(() => draw(performance.now()), 16),
    cancelAnimationFrame: clearTimer,
    RN$Bridgeless: true,
    get RN$stopSurface() {
      return closeWindow
    },
    // The app tells here how its windows are closed.
    set RN$stopSurface(close) {
      closeWindow = close
    },
    RN$isRuntimeReady: () => true,
    RN$LegacyInterop_UIManager_getConstants: () => ({}),
    RN$LegacyInterop_UIManager_getConstantsForViewManager: () => null,
    RN$registerCallableModule: (name: string, load: never) => callable.set(name, load),
    RN$registerExceptionListener: () => {},
    RN$handleException: (error: unknown) => void (isEnded || failures.push(error)),
    __turboModuleProxy: reactNativeModule,
    nativeModuleProxy: new Proxy({}, { get: (_, name) => reactNativeModule(String(name)) ?? undefined }),
    nativeFabricUIManager: systemModule(screen.renderer, quiet),
    __workletsModuleProxy: systemModule(worklets, hold),
    __reanimatedModuleProxy: systemModule({ getStaticFeatureFlag: () => false }, quiet),
    get __shareableGuestUnpacker() {
      return animatedValue
    },
    // The animation library wants to put its own function here, which needs the other thread.
    set __shareableGuestUnpacker(_) {},
    expo: {
      uuidv4: randomUUID,
      EventEmitter,
      SharedObject,
      SharedRef: SharedObject,
      NativeModule: EventEmitter,
      modules: new Proxy(
        {},
        {
          get: (_, name) =>
            reactNativeModule(String(name)) &&
            (modules.get(String(name)) ?? systemModule(new EventEmitter(), quiet))
        }
      ),
      // The app does not restart at once: the code that asks for it is still running.
      reloadAppAsync: async () => void setImmediate(phone.startAnew),
      getViewConfig: () => ({
        validAttributes: {},
        directEventTypes: {
          topBarcodeScanned: { registrationName: "onBarcodeScanned" },
          topPaste: { registrationName: "onPaste" }
        }
      })
    }
  }
  evaluate(bundle, surroundings, phone.now)
  if (failures.length > 0) throw new AggregateError(failures, "The app did not start.")

  return {
    openWindow: () => {
      window += 10
      callable
        .get("AppRegistry")?.()
        .runApplication("main", { rootTag: window, initialProps: {}, fabric: true })
    },
    closeWindow: () => closeWindow(window),
    emit: (event: string, ...parts: ReadonlyArray<unknown>) =>
      callable
        .get("RCTDeviceEventEmitter")?.()
        .emit(event, ...parts),
    stop: () => {
      isEnded = true
      for (const started of timers) clearTimeout(started)
    }
  }
}
