/** After this many seconds, the text says that the computer may be waiting for a confirmation. Answers rarely take longer. */
export const LONG_THOUGHT_S = 90
const COUNTED_FROM_S = 3

const ON = /[….]+$/

/** What the steward is doing, and for how long. */
export const thinkingText = (stepLabel: string | null | undefined, seconds: number): string => {
  const label = stepLabel?.trim() || "正在思考…"
  if (seconds < COUNTED_FROM_S) return label
  if (seconds < LONG_THOUGHT_S) return `${label.replace(ON, "")} · ${seconds}s`
  return `等待电脑端回复或确认 · ${Math.floor(seconds / 60)}分${seconds % 60}秒`
}

const LONGEST_AGO_MS = 120_000

/** From when the seconds count: the question, unless that was long ago. */
export const thinkingSince = (askedAt: number | null, now: number): number =>
  askedAt !== null && askedAt <= now && now - askedAt <= LONGEST_AGO_MS ? askedAt : now
