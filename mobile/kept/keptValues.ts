import { getAccountUserId, subscribeAccountSession } from "../account/accountSession"
import { saveBeforeEnd } from "../platform/device/savedBeforeEnd"
import { files } from "../platform/storage/files/files"
import { createKeptStore, keptName } from "./keptStore"

/** What was done and waits for a computer, or has gone there and was not told back yet. */
const WAITING = ["added-dates", "dismissed-notes", "thread-changes", "unanswered reviews"] as const

/** Names what of that is kept of a computer, or of all together. */
export const waitingName = (environmentId: string, what: (typeof WAITING)[number]): string =>
  keptName(environmentId, what)

export const keptValues = createKeptStore({
  files,
  accountId: getAccountUserId,
  isLasting: (name) => WAITING.some((what) => name.endsWith(waitingName("", what)))
})

// Before the first screen is there.
subscribeAccountSession(() => (getAccountUserId() === null ? undefined : keptValues.ensureRead()))

saveBeforeEnd(keptValues.flush)
