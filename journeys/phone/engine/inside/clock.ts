import { dateBy } from "../../../../scripts/clock/dateBy.ts"
import { recording } from "./recorded.ts"

// The engine's shell has no timers that wait. So whenever there is nothing left to do, this clock jumps to the next timer:
// an hour passes in no time.

interface Timer {
  readonly work: () => void
  /** Milliseconds until it runs again, for an interval. */
  readonly interval?: number
  at: number
}

const { setTimeout: soon } = globalThis
const timers = new Map<number, Timer>()
let now = recording.begunAt
let lastId = 0
let isPassing = false

const runNext = () => {
  let [id, next]: [number?, Timer?] = []
  for (const [each, timer] of timers) if (next === undefined || timer.at < next.at) [id, next] = [each, timer]
  isPassing = id !== undefined
  if (id === undefined || next === undefined) return
  now = Math.max(now, next.at)
  if (next.interval === undefined) timers.delete(id)
  else next.at = now + next.interval
  soon(runNext, 0)
  next.work()
}

const start = (timer: Timer) => {
  if (!isPassing) soon(runNext, 0)
  isPassing = true
  timers.set(++lastId, timer)
  return lastId
}

export const setTimeout = (work: () => void, after = 0) => start({ work, at: now + after })
export const setInterval = (work: () => void, interval: number) =>
  start({ work, interval: Math.max(interval, 1), at: now + interval })
export const setImmediate = (work: () => void) => setTimeout(work)
export const clearTimeout = (id: number) => void timers.delete(id)
export const clearInterval = clearTimeout
export const clearImmediate = clearTimeout
export const queueMicrotask = (work: () => void) => void Promise.resolve().then(work)

/** Drops all timers that the app has left, so that the engine ends. */
export const endOfTime = () => timers.clear()

export const performance = { timeOrigin: recording.begunAt, now: () => now - recording.begunAt }

globalThis.Date = dateBy(Date, () => now)
