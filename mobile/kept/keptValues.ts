import { getAccountUserId, subscribeAccountSession } from "../account/accountSession"
import { saveBeforeEnd } from "../platform/device/savedBeforeEnd"
import { files } from "../platform/storage/files/files"
import { createKeptStore } from "./keptStore"

export const keptValues = createKeptStore({ files, accountId: getAccountUserId })

// Before the first screen is there.
subscribeAccountSession(() => (getAccountUserId() === null ? undefined : keptValues.ensureRead()))

saveBeforeEnd(keptValues.flush)
