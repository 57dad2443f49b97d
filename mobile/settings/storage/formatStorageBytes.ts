const UNITS = ["KB", "MB", "GB"] as const

/** A size as the storage page says it. Only small numbers have a decimal. */
export const formatStorageBytes = (bytes: number): string => {
  if (!(Number.isFinite(bytes) && bytes > 0)) return "0 B"
  if (bytes < 1024) return `${Math.round(bytes)} B`
  const power = Math.min(UNITS.length, Math.floor(Math.log2(bytes) / 10))
  const size = bytes / 1024 ** power
  const hasDecimal = size < 10 || power === UNITS.length
  // Halves up, which `toFixed` alone does not promise.
  return `${hasDecimal ? (Math.round(size * 10) / 10).toFixed(1) : Math.round(size)} ${UNITS[power - 1]}`
}
