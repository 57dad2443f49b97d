import type { AppUpdates } from "../platform/device/appUpdates"
import { dayLabel, localDateKey } from "../theme/time/calendarDate"
import { clockLabel } from "../theme/time/clockLabel"
import type { AppUpdateCheckState } from "./appUpdateState"

const percent = (progress: number): number => Math.min(1, Math.max(0, progress)) * 100

/** Null while the size of the download is unknown. */
export const formatAppUpdateProgress = (progress: number | null): string | null =>
  progress === null || !Number.isFinite(progress) ? null : `${Math.round(percent(progress))}%`

/** For screen readers, in steps of ten: they read out every change. */
export const spokenAppUpdateProgress = (progress: number | null): string =>
  progress === null || !Number.isFinite(progress)
    ? "正在下载新版本"
    : `正在下载新版本 ${Math.floor(percent(progress) / 10) * 10}%`

export const formatAppUpdateStatusLabel = (
  check: AppUpdateCheckState,
  progress: number | null
): string | null => {
  switch (check) {
    case "checking":
      return "正在检查…"
    case "downloading": {
      const done = formatAppUpdateProgress(progress)
      return done === null ? "正在下载…" : `正在下载 ${done}`
    }
    case "ready":
      return "更新已准备好"
    case "restarting":
      return "正在重启…"
    case "current":
      return "已是最新版本"
    case "idle":
      return null
  }
}

export const formatAppUpdateDate = (date: Date | null, now: number = Date.now()): string | null =>
  date === null || Number.isNaN(date.getTime())
    ? null
    : `${dayLabel(localDateKey(date), localDateKey(new Date(now)))} ${clockLabel(date)}`

/** Which version is running, as support asks for it. */
export const formatCurrentAppUpdateLabel = ({ createdAt, id, isEmbedded }: AppUpdates["running"]): string => {
  if (isEmbedded) return "内置版本"
  const date = formatAppUpdateDate(createdAt)
  return date === null || id === "" ? "更新信息不可用" : `更新于 ${date} · ${id.slice(0, 8)}`
}
