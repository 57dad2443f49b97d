import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { isJsonObject } from "@quarnix/shared/jsonFields"
import * as Effect from "effect/Effect"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { definePreferences, type Reading } from "../persistence/preferences/preferences"
import { choose, mobilePreferencesAtom, usePreferences } from "../persistence/preferences/preferencesState"
import { runtime } from "../persistence/runtime"
import { accountClient } from "./accountClient"
import { getAccountUserId, getDeviceToken, useAccountSession } from "./accountSession"
import { pickPreferredName, preferredNameForUser } from "./preferredName"

/** Screens ask for the name whenever they are seen; the service is asked this often at most. */
const REFRESH_INTERVAL_MS = 60_000

const names: Reading<Readonly<Record<string, string>>> = (value) =>
  isJsonObject(value)
    ? Object.fromEntries(
        Object.entries(value).filter(
          (entry): entry is [string, string] =>
            entry[0] !== "" && typeof entry[1] === "string" && entry[1] !== ""
        )
      )
    : undefined

/** What each user who signed in here wants to be called. */
export const namePreferences = definePreferences({ preferredNamesByUserId: names })

const lastRefreshAt = new Map<string, number>()

/**
 * Changes the names that screens see, not the stored ones: an earlier change may not be saved yet, and would be lost.
 * `stillWanted` is asked once the names are known.
 */
const changeName = async (
  userId: string,
  name: string | null,
  stillWanted: () => boolean = () => true
): Promise<void> => {
  await Effect.runPromise(AtomRegistry.getResult(appAtomRegistry, mobilePreferencesAtom))
  if (!stillWanted()) return
  const { preferredNamesByUserId: known = {} } = namePreferences.of(
    AsyncResult.getOrThrow(appAtomRegistry.get(mobilePreferencesAtom))
  )
  if (preferredNameForUser(known, userId) === name) return
  const { [userId]: _, ...others } = known
  choose(namePreferences, {
    preferredNamesByUserId: name === null ? others : { ...others, [userId]: name }
  })
}

/** Asks the account service what the user wants to be called. Never fails: the last known name stays. */
export const refreshPreferredName = async (): Promise<void> => {
  const userId = getAccountUserId()
  const token = getDeviceToken()
  const now = Date.now()
  if (userId === null || token === null) return
  if (now - (lastRefreshAt.get(userId) ?? -Infinity) < REFRESH_INTERVAL_MS) return
  lastRefreshAt.set(userId, now)
  try {
    const { entries } = await runtime.runPromise(accountClient.profile(token))
    await changeName(userId, pickPreferredName(entries), () => getAccountUserId() === userId)
  } catch {
    // A refused token has already signed the user out; anything else is tried again later.
  }
}

/** Never fails. */
export const clearPreferredNameCache = async (userId: string): Promise<void> => {
  lastRefreshAt.delete(userId)
  await changeName(userId, null).catch(() => undefined)
}

export const usePreferredName = (): string | null => {
  const session = useAccountSession()
  const preferences = usePreferences(namePreferences)
  if (session.phase !== "signedIn" || preferences === null) return null
  return preferredNameForUser(preferences.preferredNamesByUserId, session.user.id)
}
