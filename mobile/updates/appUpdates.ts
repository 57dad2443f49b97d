import { useSyncExternalStore } from "react"
import { appState } from "../platform/device/appState"
import { appUpdates } from "../platform/device/appUpdates"
import { isForegroundHandoffActive } from "../platform/device/foregroundHandoff"
import { saveEverything } from "../platform/device/savedBeforeEnd"
import { unfinishedWork } from "../platform/device/unfinishedWork"
import { links } from "../platform/exchange/links"
import { showAlert } from "../platform/screen/alerts"
import { createAppUpdater } from "./appUpdater"

const mayLoseWork = () =>
  new Promise<boolean>((resolve) =>
    showAlert("现在重启？", `${unfinishedWork().join("、")}还没有完成，重启后要重新开始。`, [
      { text: "取消", style: "cancel", onPress: () => resolve(false) },
      { text: "仍然重启", style: "destructive", onPress: () => resolve(true) }
    ])
  )

export const appUpdater = createAppUpdater({
  client: appUpdates,
  appState,
  saveEverything,
  isBusy: () => unfinishedWork().length > 0,
  mayLoseWork,
  isHandedOver: isForegroundHandoffActive,
  isLinked: links.hasBroughtUser,
  now: () => Date.now()
})

export const useAppUpdateState = () => useSyncExternalStore(appUpdater.subscribe, appUpdater.current)

export const useAppUpdateActivity = () => useSyncExternalStore(appUpdates.subscribe, appUpdates.activity)
