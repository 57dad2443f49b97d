import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import { type LastSeen, sharedAge } from "../../connection/sharedAge"
import { chinaDateTimeKey, monthDayLabel } from "../../theme/time/calendarDate"
import { clockLabel } from "../../theme/time/clockLabel"
import { localDateTimeKey } from "../../theme/time/clockTime"
import { withAge } from "./lastSynced"

/** What is known of the dates and to-dos of one computer that has any, or may have. */
export interface WorkbenchReport {
  readonly environmentId: string
  readonly label: string
  /** Whether the computer is there, will be in a moment, has refused or failed to answer, or is away. */
  readonly state: "here" | "coming" | "refused" | "away"
  /** What keeps the computer away. */
  readonly absence?: string
  /** When the phone last got the dates and to-dos. Null if it never has. */
  readonly fetchedAt: string | null
  /** How many ticks the computer has not confirmed yet. They are shown as done. */
  readonly waitingTicks?: number
  /** How many cards of its steward the computer has not carried out yet. They may bring other dates. */
  readonly waitingCards?: number
  /** How many of the computer's dates and to-dos could not be read. */
  readonly leftOut?: number | undefined
}

const WHY = { coming: "正在连接", refused: "没有给出日程" }

/** Names every computer whose dates may be out of date or incomplete, with the reason. */
export const reportLines = (
  reports: ReadonlyArray<WorkbenchReport>,
  isPhoneOffline: boolean,
  now: number
): ReadonlyArray<string> => {
  const isAnyHere = reports.some(({ state }) => state === "here")
  /** The computers with old dates, by the reason why there is nothing newer. */
  const old = new Map<string, ReadonlyArray<LastSeen>>()
  const never: Array<string> = []
  for (const { absence = "离线", fetchedAt, label, state } of reports) {
    // Nobody is told of a wait that is over in a moment, unless all that is shown is old.
    if (state === "here" || (state === "coming" && (isAnyHere || fetchedAt === null))) continue
    const reason = state === "away" ? absence : WHY[state]
    if (fetchedAt === null) {
      never.push(isPhoneOffline ? `${label} 还没有同步过` : `${label} ${reason}，还没有同步过`)
      continue
    }
    const why = isPhoneOffline ? PHONE_OFFLINE : state === "coming" ? WHY.coming : `${label} ${reason}`
    old.set(why, [...(old.get(why) ?? []), { name: label, at: fetchedAt }])
  }
  const waiting = reports.flatMap(({ label, waitingTicks = 0 }) =>
    waitingTicks === 0 ? [] : [`${waitingTicks} 处勾选等 ${label} 确认`]
  )
  const cards = reports.flatMap(({ label, waitingCards = 0 }) =>
    waitingCards === 0 ? [] : [`律师助理的 ${waitingCards} 项决定等 ${label} 执行，日程可能会变`]
  )
  const unread = reports.flatMap(({ label, leftOut = 0 }) =>
    leftOut === 0 ? [] : [`${label} 另有 ${leftOut} 项没有读出，请到电脑上查看`]
  )
  return [
    ...Array.from(old, ([why, computers]) => {
      const { at, older } = sharedAge(computers)
      return withAge(why, at, now) + older
    }),
    ...never,
    ...unread,
    ...waiting,
    ...cards
  ]
}

/**
 * Events stand at the hours that were entered, mostly in China, and how long it is until then is counted by the phone's clock.
 * A lawyer abroad is told so, and what time it is in China.
 */
export const linesAbroad = (now: Date): ReadonlyArray<string> => {
  const inChina = chinaDateTimeKey(now)
  if (inChina === localDateTimeKey(now)) return []
  return [
    `日程和倒计时没有换算时差，北京现在 ${monthDayLabel(inChina)} ${clockLabel(inChina.slice(11), "now")}`
  ]
}
