import { useSyncExternalStore } from "react"
import { appState } from "../platform/device/appState"
import { appUpdates } from "../platform/device/appUpdates"
import { isForegroundHandoffActive } from "../platform/device/foregroundHandoff"
import { createAppUpdater } from "./appUpdater"

/** Loaded when it is needed: looking for an update must not hold up the start. */
const flushPendingWrites = async () => {
  const [{ composerDrafts }, { threadOutbox }] = await Promise.all([
    import("../outbox/drafts/composerDrafts"),
    import("../outbox/queue/threadOutbox")
  ])
  await Promise.all([composerDrafts.flush(), threadOutbox.flush()])
}

export const appUpdater = createAppUpdater({
  client: appUpdates,
  appState,
  flushPendingWrites,
  isHandedOver: isForegroundHandoffActive,
  now: Date.now,
  warn: console.warn
})

export const useAppUpdateState = () => useSyncExternalStore(appUpdater.subscribe, appUpdater.current)

export const useAppUpdateActivity = () => useSyncExternalStore(appUpdates.subscribe, appUpdates.activity)
