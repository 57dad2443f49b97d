import { localDateKey } from "../../theme/time/calendarDate"
import { quickChatDatabase } from "./quickChatDatabase"

/** Looking up statutes costs the service dearly. */
export const LAW_CALLS_PER_DAY = 20

/** Uses up one of today's lookups, by the device's date. False if none is left. */
export const reserveQuickLawCall = async (time = new Date(), limit = LAW_CALLS_PER_DAY): Promise<boolean> => {
  const { changes } = await quickChatDatabase.write((sql) =>
    sql.run(
      `INSERT INTO quick_law_daily_usage (usage_date, call_count) VALUES (?, 1)
       ON CONFLICT (usage_date) DO UPDATE SET call_count = call_count + 1 WHERE call_count < ?`,
      localDateKey(time),
      limit
    )
  )
  return changes > 0
}

/** Gives back a lookup that was reserved at `time`, because it has failed. */
export const releaseQuickLawCall = async (time: Date): Promise<void> => {
  await quickChatDatabase.write((sql) =>
    sql.run(
      "UPDATE quick_law_daily_usage SET call_count = call_count - 1 WHERE usage_date = ? AND call_count > 0",
      localDateKey(time)
    )
  )
}
