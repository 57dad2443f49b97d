import { getRandomValues, randomUUID } from "node:crypto"
import { DatabaseSync, type SQLInputValue, type StatementSync } from "node:sqlite"
import appConfig from "../../mobile/app.json" with { type: "json" }
import { fileClasses, type PhoneFiles } from "./phoneFiles.ts"
import { WINDOW } from "./screen.ts"
import { SharedObject } from "./sharedObject.ts"

/** A module that knows what is given here, and answers everything else in one way. */
export const quietModule = (known: object, answer: (asked?: unknown) => unknown = () => undefined): object =>
  new Proxy(known, {
    get: (module, name) => {
      if (name in module || typeof name === "symbol" || name === "then") return Reflect.get(module, name)
      const isClass = /^[A-Z]/.test(name)
      return isClass ? SharedObject : answer
    }
  })

class Statement extends SharedObject {
  #prepared: StatementSync | undefined
  #rows: Array<unknown> = []

  prepare(database: DatabaseSync, sql: string) {
    this.#prepared = database.prepare(sql)
    this.#prepared.setReturnArrays(true)
  }

  async runAsync(database: Database, values: object, blobs: object, isList: boolean) {
    const named = { ...values, ...blobs } as Record<string, SQLInputValue>
    const bound = isList ? Object.values(named) : [named]
    this.#rows = this.#prepared!.all(...(bound as Array<SQLInputValue>))
    const { changes, id } = database.opened
      .prepare("SELECT changes() AS changes, last_insert_rowid() AS id")
      .get()!
    return { changes, lastInsertRowId: id, firstRowValues: this.#rows.shift() ?? [] }
  }
  async stepAsync() {
    return this.#rows.shift() ?? null
  }
  async getAllAsync() {
    return this.#rows.splice(0)
  }
  async getColumnNamesAsync() {
    return this.#prepared!.columns().map(({ name }) => name)
  }
  async resetAsync() {}
  async finalizeAsync() {}
}

class Database extends SharedObject {
  readonly opened: DatabaseSync
  constructor(opened: DatabaseSync) {
    super()
    this.opened = opened
  }

  async initAsync() {}
  async execAsync(sql: string) {
    this.opened.exec(sql)
  }
  async prepareAsync(statement: Statement, sql: string) {
    statement.prepare(this.opened, sql)
    return statement
  }
  async isInTransactionAsync() {
    return this.opened.isTransaction
  }
  async closeAsync() {}
}

/** A recorder that hears nothing, and writes the beginning of a file as the system does. */
const recorderIn = (files: PhoneFiles) =>
  class extends SharedObject {
    readonly #file: string
    isRecording = false
    constructor({ extension, fileName }: { readonly extension: string; readonly fileName: string }) {
      super()
      this.#file = `file:///cache/Audio/${fileName}${extension}`
    }

    async prepareToRecordAsync() {}
    record() {
      this.isRecording = true
    }
    getStatus() {
      return { metering: -160 }
    }
    async stop() {
      this.isRecording = false
      files.set(this.#file, Buffer.from("\0\0\0\x18ftypmp42"))
    }
  }

const folders = {
  bundleDirectory: "file:///app/",
  cacheDirectory: "file:///cache/",
  documentDirectory: "file:///documents/"
}
const noCamera = { status: "denied", granted: false, canAskAgain: true, expires: "never" }

/** What is still there when the app starts the next time. */
export class PhoneMemory {
  readonly secrets = new Map<string, string>()
  readonly files: PhoneFiles = new Map()
  readonly #databases = new Map<string, DatabaseSync>()

  readonly database = (path: string): DatabaseSync => {
    const database = this.#databases.get(path) ?? new DatabaseSync(":memory:")
    this.#databases.set(path, database)
    return database
  }

  /** Whether these words stand anywhere in a database. */
  readonly holds = (words: string): boolean =>
    [...this.#databases.values()].some((database) =>
      database
        .prepare("SELECT name FROM sqlite_schema WHERE type = 'table'")
        .all()
        .some(({ name }) => JSON.stringify(database.prepare(`SELECT * FROM "${name}"`).all()).includes(words))
    )
}

/** What the app asks of the modules that come with the system's own code, by their names. */
export const expoModules = (
  { database, files, secrets }: PhoneMemory,
  serviceOrigin: string
): Readonly<Record<string, object>> => {
  const build = { ...appConfig.expo, scheme: "veskora", extra: { serviceOrigin } }
  class NativeDatabase extends Database {
    constructor(path: string) {
      super(database(path))
    }
  }
  const { moveAsync, ...classes } = fileClasses(files)
  return {
    ExponentConstants: { manifest: JSON.stringify(build), executionEnvironment: "bare" },
    ExponentFileSystem: { ...folders, moveAsync },
    FileSystem: { ...folders, ...classes },
    ExpoSQLite: {
      NativeDatabase,
      NativeStatement: Statement,
      defaultDatabaseDirectory: "/databases",
      ensureDatabasePathExistsAsync: async () => {}
    },
    ExpoSecureStore: {
      getValueWithKeySync: (key: string) => secrets.get(key) ?? null,
      setValueWithKeySync: (value: string, key: string) => void secrets.set(key, value),
      getValueWithKeyAsync: async (key: string) => secrets.get(key) ?? null,
      setValueWithKeyAsync: async (value: string, key: string) => void secrets.set(key, value),
      deleteValueWithKeyAsync: async (key: string) => void secrets.delete(key)
    },
    ExpoCrypto: {
      getRandomValues,
      getRandomBytes: (count: number) => getRandomValues(new Uint8Array(count)),
      randomUUID
    },
    ExpoDevice: {
      isDevice: true,
      deviceType: 1,
      deviceName: "律师的手机",
      modelName: "手机",
      osVersion: "16"
    },
    ExpoUpdates: { isEnabled: false, manifestString: "{}", commitTime: null, initialContext: {} },
    ExpoAudio: {
      AudioRecorder: recorderIn(files),
      requestRecordingPermissionsAsync: async () => ({ granted: true })
    },
    ExpoCamera: {
      getCameraPermissionsAsync: async () => noCamera,
      requestCameraPermissionsAsync: async () => noCamera
    }
  }
}

const screen = { ...WINDOW, scale: 1, fontScale: 1, densityDpi: 160 }

const constants: Readonly<Record<string, object>> = {
  PlatformConstants: {
    Version: 36,
    isTesting: false,
    reactNativeVersion: { major: 0, minor: 88, patch: 2, prerelease: null }
  },
  DeviceInfo: { Dimensions: { window: screen, screen }, isEdgeToEdge: true },
  AppState: { initialAppState: "active" },
  SourceCode: { scriptURL: "file:///app.bundle" },
  RNCSafeAreaContext: {
    initialWindowMetrics: {
      insets: { top: 24, right: 0, bottom: 24, left: 0 },
      frame: { x: 0, y: 0, ...WINDOW }
    }
  }
}

const coreModules: Readonly<Record<string, object>> = {
  NativeDOMCxx: {
    measureInWindow: (_view: unknown, tell: (...box: ReadonlyArray<number>) => void) =>
      tell(0, 0, WINDOW.width, WINDOW.height)
  },
  RNGestureHandlerModule: { installUIRuntimeBindings: () => true },
  NativeMicrotasksCxx: { queueMicrotask },
  NativePerformanceCxx: { now: () => performance.now(), timeOrigin: () => performance.timeOrigin }
}

/** Only programs for developers have these. */
const ABSENT = new Set(["EXDevLauncher"])

export const reactNativeModule = (name: string): object | null =>
  ABSENT.has(name) ? null : quietModule({ getConstants: () => constants[name] ?? {}, ...coreModules[name] })
