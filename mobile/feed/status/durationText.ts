const SECOND_MS = 1000
const TENTH_MS = 100

/** How long something took. Short times keep their tenths, long ones lose their seconds. */
export const formatDurationZh = (durationMs: number): string => {
  if (!Number.isFinite(durationMs) || durationMs < 0) return "0 秒"
  if (durationMs < SECOND_MS) return "不到 1 秒"
  const seconds = Math.floor(durationMs / SECOND_MS)
  if (seconds < 10) return `${Math.round(durationMs / TENTH_MS) / 10} 秒`
  if (seconds < 60) return `${seconds} 秒`
  const minutes = Math.floor(seconds / 60)
  if (minutes < 60) return seconds % 60 === 0 ? `${minutes} 分钟` : `${minutes} 分 ${seconds % 60} 秒`
  const hours = Math.floor(minutes / 60)
  return minutes % 60 === 0 ? `${hours} 小时` : `${hours} 小时 ${minutes % 60} 分`
}

/** The time since `startedAt` for a running clock, in whole seconds from 0. */
export const elapsedText = (startedAt: string, now: number): string => {
  const elapsedMs = now - Date.parse(startedAt)
  return elapsedMs >= SECOND_MS ? formatDurationZh(Math.floor(elapsedMs / SECOND_MS) * SECOND_MS) : "0 秒"
}
