import { useEffect, useState } from "react"
import { ActivityIndicator } from "react-native"
import { isPhoneOffline, NO_NETWORK } from "../../connection/away"
import { appUpdates } from "../../platform/device/appUpdates"
import { appVersion } from "../../platform/device/appVersion"
import { buildSetting } from "../../platform/device/buildSettings"
import { showAlert } from "../../platform/screen/alerts"
import { appUpdater, useAppUpdateActivity, useAppUpdateState } from "../../updates/appUpdates"
import type { AppUpdateCheckState } from "../../updates/appUpdateState"
import { formatAppUpdateStatusLabel, formatCurrentAppUpdateLabel } from "../../updates/appUpdateTexts"
import { MeFlatRow, RowButton } from "./MeRows"

/** For how long the row says that there is no newer version. */
const CURRENT_SHOWN_MS = 3000

const BUSY: ReadonlyArray<AppUpdateCheckState> = ["checking", "downloading", "restarting"]

const versionLabel = (version = "0.0.0", variant = "production"): string =>
  variant === "production" || variant === ""
    ? version
    : `${version} · ${variant.charAt(0).toUpperCase()}${variant.slice(1)}`

const onFailure = (text: string) => showAlert("更新失败", text)

/** Which version this is, and whether there is a newer one. */
export function MeVersionRow() {
  const [check, setCheck] = useState<AppUpdateCheckState>("idle")
  const { phase } = useAppUpdateState()
  const { isDownloading, isPending, progress } = useAppUpdateActivity()
  useEffect(() => {
    if (check !== "current") return
    const timer = setTimeout(() => setCheck("idle"), CURRENT_SHOWN_MS)
    return () => clearTimeout(timer)
  }, [check])

  const isBusy = isDownloading || BUSY.includes(check)
  const isReady = isPending || phase === "ready" || check === "ready"
  const status = formatAppUpdateStatusLabel(
    check === "idle" && isDownloading ? "downloading" : check,
    progress
  )
  const canCheck = appUpdates.isEnabled && !isReady && !isBusy
  const watcher = { onFailure, onStateChange: setCheck }
  const lookForNewer = () =>
    isPhoneOffline() ? onFailure(NO_NETWORK) : void appUpdater.check({ ...watcher, applyMode: "immediate" })
  return (
    <MeFlatRow
      icon="info.circle"
      title={`版本 ${versionLabel(appVersion(), buildSetting("appVariant"))}`}
      subtitle={isReady ? "新版本已下载" : (status ?? formatCurrentAppUpdateLabel(appUpdates.running))}
      value={canCheck && status === null ? "检查更新" : null}
      right={
        isReady ? (
          <RowButton
            label="立即重启"
            accessibilityLabel="立即重启应用新版本"
            disabled={isBusy}
            onPress={() => void appUpdater.restartNow(watcher)}
          />
        ) : (
          isBusy && <ActivityIndicator size="small" colorClassName="accent-icon-muted" />
        )
      }
      disabled={isBusy}
      onPress={canCheck ? lookForNewer : undefined}
    />
  )
}
