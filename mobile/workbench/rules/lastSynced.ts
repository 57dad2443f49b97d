import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import { momentLabel } from "../../theme/time/momentLabel"

/** Adds the age of the shown data to the reason why there is nothing newer: "办公室 离线，看的是 09:05 同步的那份". */
export const withAge = (why: string, lastSyncedAt: string | null, now: number): string => {
  const clock = momentLabel(lastSyncedAt, now)
  return `${why}，看的是${clock === null ? "上次" : ` ${clock} `}同步的那份`
}

/** Says that none of these computers is connected. */
export const awayText = (
  computers: ReadonlyArray<{ readonly name: string; readonly absence: string }>,
  isPhoneOffline: boolean
): string => {
  if (isPhoneOffline) return PHONE_OFFLINE
  return computers.length === 1
    ? `${computers[0]!.name} ${computers[0]!.absence}`
    : `${computers[0]!.name} 等 ${computers.length} 台离线`
}
