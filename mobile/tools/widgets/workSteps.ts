export type StepState = "done" | "active" | "pending"

/** One thing that a computer does on the way to a result. */
export interface WorkStep {
  /** Must be unique among the steps of a card. */
  readonly label: string
  readonly state: StepState
  readonly trailing?: string | undefined
}

/** Work that takes less shows no clock. */
const ELAPSED_SHOW_AFTER_MS = 3000

export const elapsedLabel = (startedAt: number, now: number): string | null => {
  const elapsed = now - startedAt
  if (!(elapsed >= ELAPSED_SHOW_AFTER_MS && elapsed < Infinity)) return null
  const seconds = Math.floor(elapsed / 1000)
  return seconds < 60 ? `已用 ${seconds} 秒` : `已用 ${Math.floor(seconds / 60)} 分 ${seconds % 60} 秒`
}

const upTo = (most: number, value: number) => Math.min(most, Math.max(0, value))

/** As in "第 2 / 5 页". Undefined while the total is not known. */
export const countTrailing = (current: number, total: number, unit: string): string | undefined =>
  Number.isFinite(total) && total > 0 ? `第 ${upTo(total, current)} / ${total} ${unit}` : undefined

export const percentTrailing = (fraction: number | null | undefined): string | undefined =>
  typeof fraction === "number" && Number.isFinite(fraction)
    ? `${Math.round(upTo(1, fraction) * 100)}%`
    : undefined
