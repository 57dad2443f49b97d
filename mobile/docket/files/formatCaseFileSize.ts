const UNITS = ["B", "KB", "MB", "GB", "TB"] as const
const STEP = 1000

/** In steps of a thousand, as the systems of phones count. */
export const formatCaseFileSize = (bytes: number): string => {
  let value = Number.isFinite(bytes) ? Math.max(0, bytes) : 0
  let unit = 0
  while (value >= STEP && unit < UNITS.length - 1) {
    value /= STEP
    unit += 1
  }
  return `${unit === 0 ? Math.trunc(value) : Math.round(value * 10) / 10} ${UNITS[unit]}`
}
