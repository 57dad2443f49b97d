import { expect, it, vi } from "vitest"
import { appState } from "../platform/device/appState"
import { moveAppTo } from "../platform/device/appState.testing"
import type { AppUpdates, UpdateActivity } from "../platform/device/appUpdates"
import { createAppUpdater } from "./appUpdater"

vi.spyOn(console, "warn").mockReturnValue()

const IDLE: UpdateActivity = { isDownloading: false, isPending: false, progress: null }

interface Faults {
  check?: Error
  restart?: Error
  save?: Error
  isBusy?: boolean
  isHandedOver?: boolean
  isLinked?: boolean
  mayLoseWork?: boolean
  /** How long it takes to save everything. */
  saveMs?: number
}

/** A device on which an update is there, unless the test says otherwise, and what it was asked to do. */
const device = (faults: Faults = {}) => {
  const done: Array<string> = []
  const answer = async <A>(step: "check" | "restart" | "save", value: A): Promise<A> => {
    done.push(step)
    await new Promise((resolve) => setTimeout(resolve, 1))
    const fault = faults[step]
    if (fault !== undefined) throw fault
    return value
  }
  let activity = IDLE
  const listeners = new Set<() => void>()
  const client: AppUpdates = {
    isEnabled: true,
    running: { id: "one", createdAt: null, isEmbedded: false },
    check: () => answer("check", true),
    download: async () => true,
    restart: async () => {
      await answer("restart", null)
      return new Promise<never>(() => {})
    },
    activity: () => activity,
    subscribe: (listener) => {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    }
  }
  let time = 0
  const updater = createAppUpdater({
    client,
    appState,
    saveEverything: async () => {
      time += faults.saveMs ?? 0
      await answer("save", undefined)
    },
    isBusy: () => faults.isBusy ?? false,
    mayLoseWork: async () => faults.mayLoseWork ?? false,
    isHandedOver: () => faults.isHandedOver ?? false,
    isLinked: () => faults.isLinked ?? false,
    now: () => time
  })
  return {
    updater,
    done,
    faults,
    downloadByItself: () => {
      activity = { ...IDLE, isPending: true }
      for (const listener of listeners) listener()
    },
    restFor: async (ms: number) => {
      moveAppTo("background")
      await settled()
      time += ms
      moveAppTo("inactive")
      moveAppTo("active")
      await settled()
    }
  }
}

const settled = () => new Promise((resolve) => setTimeout(resolve, 20))

const heard = () => {
  const said: Array<string> = []
  return {
    said,
    watcher: {
      onStateChange: (state: string) => void said.push(state),
      onFailure: (text: string) => void said.push(text)
    }
  }
}

const LONG = 30 * 60_000

it("installs what it found when the user comes back after a long time, and not while she is only a moment away", async () => {
  const { done, restFor, updater } = device()
  updater.start()
  await settled()
  expect(updater.current()).toEqual({ phase: "ready", isDismissed: false })
  updater.dismiss()
  await updater.check()
  expect(updater.current()).toEqual({ phase: "ready", isDismissed: true })
  await restFor(LONG - 1)
  expect(done).toEqual(["check"])
  await restFor(LONG)
  expect(done).toEqual(["check", "save", "restart"])
})

it.each([
  ["something would be lost", { isBusy: true }],
  ["the app itself has sent the user to another one", { isHandedOver: true }],
  ["a link has brought her back", { isLinked: true }],
  ["something typed cannot be saved", { save: new Error("disk full") }],
  ["she is at work again before all is saved", { saveMs: 1000 }]
])("waits for the next long absence where %s", async (_, fault) => {
  const { done, faults, restFor, updater } = device(fault)
  updater.start()
  await settled()
  await restFor(LONG)
  expect(done).not.toContain("restart")
  Object.assign(faults, { isBusy: false, isHandedOver: false, isLinked: false, save: undefined, saveMs: 0 })
  await restFor(LONG)
  expect(done.at(-1)).toBe("restart")
})

it("asks before a restart loses something, and then does it", async () => {
  const { done, faults, updater } = device({ isBusy: true })
  await updater.check()
  await updater.restartNow()
  expect(done).toEqual(["check"])
  expect(updater.current().phase).toBe("ready")
  faults.mayLoseWork = true
  void updater.restartNow()
  await settled()
  expect(done).toEqual(["check", "save", "restart"])
})

it("does not lose what was typed, even when told to start anew", async () => {
  const { done, faults, updater } = device({ save: new Error("disk full") })
  const { said, watcher } = heard()
  await updater.check()
  updater.dismiss()
  await updater.restartNow(watcher)
  expect(said).toEqual(["restarting", "无法保存待处理状态。", "ready"])
  expect(updater.current()).toEqual({ phase: "ready", isDismissed: false })
  delete faults.save
  void updater.restartNow(watcher)
  void updater.restartNow(watcher)
  await settled()
  expect(done).toEqual(["check", "save", "save", "restart"])
})

it("asks once for all who ask at the same time, and tells each of them everything", async () => {
  const { done, updater } = device({ check: new Error("offline") })
  const [first, second] = [heard(), heard()]
  const both = [updater.check(first.watcher), updater.check(second.watcher)]
  expect(second.said).toEqual(["checking"])
  await Promise.all(both)
  expect(done).toEqual(["check"])
  expect(second.said).toEqual(["checking", "无法检查更新。", "idle"])
  expect(first.said).toEqual(second.said)
})

it("whoever joins and cannot wait gets the restart", async () => {
  const { done, updater } = device()
  void updater.check()
  void updater.check({ applyMode: "immediate" })
  await expect.poll(() => done).toEqual(["check", "save", "restart"])
})

it("looks again after a quarter of an hour away, and before it tries an update again that did not start", async () => {
  const { done, faults, restFor, updater } = device({ check: new Error("offline") })
  updater.start()
  updater.start()
  await settled()
  await restFor(899_999)
  expect(done).toEqual(["check"])
  await restFor(900_000)
  expect(done).toEqual(["check", "check"])
  Object.assign(faults, { check: undefined, restart: new Error("no space") })
  await restFor(900_000)
  await restFor(LONG)
  await restFor(LONG)
  expect(done.slice(2)).toEqual(["check", "save", "restart", "check"])
})

it("also installs what the system downloaded by itself", async () => {
  const { done, downloadByItself, restFor, updater } = device({ check: new Error("offline") })
  updater.start()
  await settled()
  downloadByItself()
  expect(updater.current().phase).toBe("ready")
  await restFor(LONG)
  expect(done).toEqual(["check", "save", "restart"])
})
