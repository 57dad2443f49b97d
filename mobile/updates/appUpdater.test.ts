import { expect, it } from "vitest"
import { appState } from "../platform/device/appState"
import { moveAppTo } from "../platform/device/appState.testing"
import type { AppUpdates, UpdateActivity } from "../platform/device/appUpdates"
import { createAppUpdater } from "./appUpdater"

const IDLE: UpdateActivity = { isDownloading: false, isPending: false, progress: null }

/** A device on which an update is there, unless the test says otherwise, and what it was asked to do. */
const device = (
  faults: { check?: Error; restart?: Error; flush?: Error; isAway?: boolean; isCalledBack?: boolean } = {}
) => {
  const done: Array<string> = []
  const answer = async <A>(step: "check" | "restart" | "flush", value: A): Promise<A> => {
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
    download: async () => (faults.isCalledBack ? "way-back" : "update"),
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
    flushPendingWrites: () => answer("flush", undefined),
    isHandedOver: () => faults.isAway ?? false,
    now: () => time,
    warn: () => undefined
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

it("installs what it found once the app is in the background, and everything that was typed is saved", async () => {
  const { done, restFor, updater } = device()
  updater.start()
  await settled()
  expect(updater.current()).toEqual({ phase: "ready", isDismissed: false })
  updater.dismiss()
  await updater.check()
  expect(updater.current()).toEqual({ phase: "ready", isDismissed: true })
  expect(done).toEqual(["check"])
  await restFor(0)
  expect(done).toEqual(["check", "flush", "restart"])
})

it.each([
  ["the camera is open", { isAway: true }],
  ["something typed cannot be saved", { flush: new Error("disk full") }]
])("waits for the next rest while %s", async (_, fault) => {
  const { done, faults, restFor, updater } = device(fault)
  updater.start()
  await settled()
  await restFor(0)
  expect(done).not.toContain("restart")
  Object.assign(faults, { isAway: false, flush: undefined })
  await restFor(0)
  expect(done.at(-1)).toBe("restart")
})

it("does not lose what was typed, even when told to start anew", async () => {
  const { done, faults, updater } = device({ flush: new Error("disk full") })
  const { said, watcher } = heard()
  await updater.check()
  updater.dismiss()
  await updater.restartNow(watcher)
  expect(said).toEqual(["restarting", "无法保存待处理状态。", "ready"])
  expect(updater.current()).toEqual({ phase: "ready", isDismissed: false })
  delete faults.flush
  void updater.restartNow(watcher)
  void updater.restartNow(watcher)
  await settled()
  expect(done).toEqual(["check", "flush", "flush", "restart"])
})

it("leaves a version that was called back at once, but not under a photograph that is being taken", async () => {
  const atWork = device({ isCalledBack: true })
  atWork.updater.start()
  await expect.poll(() => atWork.done).toEqual(["check", "flush", "restart"])
  const photographing = device({ isCalledBack: true, isAway: true })
  photographing.updater.start()
  await settled()
  expect(photographing.done).toEqual(["check"])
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
  await expect.poll(() => done).toEqual(["check", "flush", "restart"])
})

it("looks again after a quarter of an hour away, and gives up an update that does not start", async () => {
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
  await restFor(0)
  await restFor(0)
  expect(done.slice(2)).toEqual(["check", "flush", "restart"])
})

it("also installs what the system downloaded by itself", async () => {
  const { done, downloadByItself, restFor, updater } = device({ check: new Error("offline") })
  updater.start()
  await settled()
  downloadByItself()
  expect(updater.current().phase).toBe("ready")
  await restFor(0)
  expect(done).toEqual(["check", "flush", "restart"])
})
