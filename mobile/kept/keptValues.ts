import { getAccountUserId, subscribeAccountSession } from "../account/accountSession"
import { saveBeforeEnd } from "../platform/device/savedBeforeEnd"
import { files } from "../platform/storage/files/files"
import { showTopToast } from "../theme/overlays/topToast"
import { userFacingErrorText } from "../theme/text/errorTexts"
import { createKeptStore, keptName } from "./keptStore"

/** Lasting values: what the user has done, and a computer has not confirmed yet or the user may still take back. */
const WAITING = [
  "added-dates",
  "approved cards",
  "dismissed-notes",
  "thread-changes",
  "unanswered reviews"
] as const

/** The name of such a value of one computer, or with "" for one that covers all computers. */
export const waitingName = (environmentId: string, what: (typeof WAITING)[number]): string =>
  keptName(environmentId, what)

export const keptValues = createKeptStore({
  files,
  accountId: getAccountUserId,
  isLasting: (name) => WAITING.some((what) => name.endsWith(waitingName("", what))),
  onUnsaved: (error) =>
    showTopToast(`填的内容还没存好。${userFacingErrorText(error, "请先不要关闭梧岚。")}`, 6000)
})

// The kept values are read before the first screen is there.
subscribeAccountSession(() => (getAccountUserId() === null ? undefined : keptValues.ensureRead()))

saveBeforeEnd(keptValues.flush)
