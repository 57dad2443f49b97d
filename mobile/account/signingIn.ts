import {
  AccountTokenResponse,
  type AccountTokenResponse as TokenResponse,
  AccountUser
} from "@quarnix/contracts/account/accountService"
import { logFailure } from "@quarnix/shared/logFailure"
import { makeTurns } from "@quarnix/shared/turns"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { MobileSecureStorage } from "../persistence/MobileSecureStorage"
import { runtime } from "../persistence/runtime"
import { restart } from "../platform/device/restart"
import { startStorage } from "../platform/storage/startStorage"
import { setAccountAuthFailureHandler } from "./accountClient"
import { accountSession, type AccountSession, getDeviceToken, setAccountSession } from "./accountSession"
import { clearPreferredNameCache, refreshPreferredName } from "./preferredNameStore"

const SESSION_KEY = "veskora.account.session.v1"

/** A reason that the sign-in screen does not show, because it explains nothing. */
export const PLEASE_SIGN_IN = "请先登录梧岚。"
/** The session may still be there: reading it again can sign the user in. */
export const SESSION_UNREADABLE = "无法读取登录状态，请重试。"

const StoredSession = Schema.fromJsonString(
  Schema.Struct({
    ...AccountTokenResponse.fields,
    token: Schema.NonEmptyString,
    // Keeps fields of the user that a later version of the app has stored.
    user: Schema.StructWithRest(AccountUser, [Schema.Record(Schema.String, Schema.Unknown)])
  })
)

/** `expiresAt` is not checked here: only the service can say whether the session is still valid. */
const decodeSession = (text: string | null): TokenResponse | undefined =>
  Option.getOrUndefined(Schema.decodeUnknownOption(StoredSession)(text ?? ""))

const storage = <A, E>(use: (store: MobileSecureStorage["Service"]) => Effect.Effect<A, E>) =>
  runtime.runPromise(Effect.flatMap(MobileSecureStorage, use))

const store = ({ expiresAt, quota, token, tokenKind, user }: TokenResponse) =>
  storage(({ setItem }) => setItem(SESSION_KEY, JSON.stringify({ token, tokenKind, expiresAt, user, quota })))

/** Deletes the stored session. Rejects only if it is still there. */
const forget = () =>
  storage(({ removeItem, setItem }) => Effect.catch(removeItem(SESSION_KEY), () => setItem(SESSION_KEY, "")))

/** Who was signed in last since the app started. */
let lastUserId: string | null = null

/**
 * Reading the session, signing in and signing out take turns, so that what is stored and what is shown agree. Listeners
 * run after the turn, because one of them may itself wait for a sign-out.
 */
const inTurn = makeTurns()
const change = async (decide: () => Promise<AccountSession | undefined>): Promise<void> => {
  const { told } = await inTurn(async () => {
    const next = await decide()
    if (next?.phase === "signedIn") lastUserId = next.user.id
    // Again, because the first screen may have stored a new picture while the session was being deleted.
    if (next?.phase === "signedOut") startStorage.forget()
    return { told: next && setAccountSession(next) }
  })
  await told
}

/** Never fails: what cannot be read is a reason to sign in, or to try again. */
export const loadAccountSession = (): Promise<void> =>
  change(async () => {
    try {
      const stored = decodeSession(await storage(({ getItem }) => getItem(SESSION_KEY)))
      return stored ? { phase: "signedIn", ...stored } : { phase: "signedOut", reason: PLEASE_SIGN_IN }
    } catch (error) {
      logFailure("Could not read the account session.", error)
      return { phase: "signedOut", reason: SESSION_UNREADABLE }
    }
  })

/**
 * Rejects, and changes nothing, if the session cannot be stored: the user would be signed out by the next start. After
 * another user the app is restarted, because screens and cells still hold that user's data.
 */
export const signIn = async (answer: TokenResponse): Promise<void> => {
  await change(async () => {
    await store(answer)
    if (lastUserId !== null && lastUserId !== answer.user.id) return restart()
    return { phase: "signedIn", ...answer }
  })
  void refreshPreferredName()
}

const signOut = async (
  reason: string | undefined
): Promise<Extract<AccountSession, { readonly phase: "signedOut" }> | undefined> => {
  const session = accountSession()
  if (session.phase === "signedIn") await clearPreferredNameCache(session.user.id)
  try {
    // The stored picture goes first: if the app ends in between, the next start draws it before it knows who is signed in.
    startStorage.forget()
    await forget()
    return { phase: "signedOut", ...(reason && { reason }) }
  } catch (error) {
    logFailure("Could not delete the account session.", error)
    return undefined
  }
}

/**
 * Ends the session on this phone; the service is not asked. Never rejects. False means that the stored session could
 * not be deleted: the user is still signed in, because the next start would sign in again.
 */
export const signOutLocally = async (reason?: string): Promise<boolean> => {
  let done = false
  await change(async () => {
    const next = await signOut(reason)
    done = next !== undefined
    return next
  })
  return done
}

// A refusal may arrive when another session has begun, so it only counts for the token that is in use.
setAccountAuthFailureHandler((message, token) => {
  void change(async () => {
    const next = getDeviceToken() === token ? await signOut(message) : undefined
    return next && { ...next, hasExpired: true }
  })
})
