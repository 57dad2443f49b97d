export type StepState = "done" | "active" | "pending"

/** One thing that a computer does on the way to a result. */
export interface WorkStep {
  /** Also what tells the steps of one card apart. */
  readonly label: string
  readonly state: StepState
  readonly trailing?: string | undefined
}

/** What is over sooner needs no clock. */
const ELAPSED_SHOW_AFTER_MS = 3000

export const elapsedLabel = (startedAt: number, now: number): string | null => {
  const elapsed = now - startedAt
  if (!(elapsed >= ELAPSED_SHOW_AFTER_MS && elapsed < Infinity)) return null
  const seconds = Math.floor(elapsed / 1000)
  return seconds < 60 ? `已用 ${seconds} 秒` : `已用 ${Math.floor(seconds / 60)} 分 ${seconds % 60} 秒`
}

const between = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value))

/** As in "第 2 / 5 页". Undefined while the total is not known. */
export const countTrailing = (current: number, total: number, unit: string): string | undefined =>
  Number.isFinite(total) && total > 0 ? `第 ${between(current, 0, total)} / ${total} ${unit}` : undefined

export const percentTrailing = (fraction: number | null | undefined): string | undefined =>
  typeof fraction === "number" && Number.isFinite(fraction)
    ? `${Math.round(between(fraction, 0, 1) * 100)}%`
    : undefined
