import { readFileSync } from "node:fs"
import * as vm from "node:vm"
import { expoModules, type PhoneMemory, quietModule, reactNativeModule } from "./nativeModules.ts"
import { Screen } from "./screen.ts"
import { EventEmitter, SharedObject } from "./sharedObject.ts"

/** Parts of the language and its library that not every phone has. */
const REMOVE_WHAT_PHONES_LACK = `
  for (const name of ["Atomics", "FinalizationRegistry", "Iterator", "SharedArrayBuffer", "WebAssembly"]) delete globalThis[name]
  for (const name of ["DisplayNames", "ListFormat", "RelativeTimeFormat", "Segmenter"]) delete Intl[name]
  const iterators = Object.getPrototypeOf(Object.getPrototypeOf([].values()))
  for (const name of Object.getOwnPropertyNames(iterators)) if (name !== "constructor") delete iterators[name]
  for (const name of ["difference", "intersection", "isSubsetOf", "isSupersetOf", "union"]) delete Set.prototype[name]
  delete Array.fromAsync
  delete Map.groupBy
  delete Object.groupBy
  delete Promise.try
  delete Promise.withResolvers
`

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

/** What one thread hands to another. Here both are the same, so that it goes as it is. */
const worklets = {
  getStaticFeatureFlag: () => false,
  createSerializableArray: (items: ReadonlyArray<Held>) => hold(items.map(({ value }) => value)),
  createSerializableObject: (_parts: object, _isKept: boolean, whole: object) => hold(whole),
  createShareable: (_thread: unknown, initial: Held) => initial
}

/**
 * Starts the app for Android without a phone: the same code, on stand-ins for what the system does. The account service
 * is at the given address.
 */
export const startApp = (bundle: string, service: string, memory: PhoneMemory) => {
  const screen = new Screen()
  const failures: Array<unknown> = []
  const callable = new Map<string, () => { runApplication: (name: string, options: object) => void }>()
  const timers = new Set<NodeJS.Timeout>()
  const sockets = new Set<WebSocket>()
  const modules = expoModules(memory, service)

  const timer =
    (start: typeof setTimeout | typeof setInterval) =>
    (work: () => void, after?: number): NodeJS.Timeout => {
      const started = start(work, after)
      timers.add(started)
      return started
    }
  class TrackedWebSocket extends WebSocket {
    constructor(url: string) {
      super(url)
      sockets.add(this)
    }
  }

  const phone: Record<string, unknown> = {
    console,
    queueMicrotask,
    setTimeout: timer(setTimeout),
    setInterval: timer(setInterval),
    setImmediate,
    clearTimeout,
    clearInterval,
    clearImmediate,
    requestAnimationFrame: (draw: (now: number) => void) =>
      timer(setTimeout)(() => draw(performance.now()), 16),
    cancelAnimationFrame: clearTimeout,
    ArrayBuffer,
    Uint8Array,
    TextEncoder,
    TextDecoder,
    atob,
    btoa,
    HermesInternal: quietModule({ hasPromise: () => true, getRuntimeProperties: () => ({}) }),
    RN$Bridgeless: true,
    RN$isRuntimeReady: () => true,
    RN$LegacyInterop_UIManager_getConstants: () => ({}),
    RN$LegacyInterop_UIManager_getConstantsForViewManager: () => null,
    RN$registerCallableModule: (name: string, load: never) => callable.set(name, load),
    RN$registerExceptionListener: () => {},
    RN$handleException: (error: unknown) => failures.push(error),
    __turboModuleProxy: reactNativeModule,
    nativeModuleProxy: new Proxy({}, { get: (_, name) => reactNativeModule(String(name)) ?? undefined }),
    nativeFabricUIManager: quietModule(screen.renderer),
    __workletsModuleProxy: quietModule(worklets, hold),
    __reanimatedModuleProxy: quietModule({ getStaticFeatureFlag: () => false }),
    get __shareableGuestUnpacker() {
      return animatedValue
    },
    // The library would put its own here, which needs the other thread.
    set __shareableGuestUnpacker(_) {},
    expo: {
      EventEmitter,
      SharedObject,
      SharedRef: SharedObject,
      NativeModule: EventEmitter,
      modules: new Proxy(
        {},
        {
          get: (_, name) =>
            reactNativeModule(String(name)) &&
            quietModule(Object.assign(new EventEmitter(), modules[String(name)]))
        }
      ),
      getViewConfig: () => ({ validAttributes: {}, directEventTypes: {} })
    }
  }
  phone["global"] = phone
  const context = vm.createContext(phone)
  vm.runInContext(REMOVE_WHAT_PHONES_LACK, context)
  vm.runInContext(readFileSync(bundle, "utf8"), context, { filename: bundle })
  if (failures.length > 0) throw new AggregateError(failures, "The app did not start.")

  Object.assign(phone, {
    fetch,
    Headers,
    Request,
    Response,
    AbortController,
    AbortSignal,
    WebSocket: TrackedWebSocket
  })
  callable.get("AppRegistry")?.().runApplication("main", { rootTag: 1, initialProps: {}, fabric: true })

  const stop = () => {
    for (const started of timers) clearTimeout(started)
    for (const socket of sockets) socket.close()
  }
  return { screen, failures, stop }
}
