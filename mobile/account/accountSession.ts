import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { AccountTokenResponse } from "@quarnix/contracts/account/accountService"
import * as Atom from "effect/reactivity/Atom"

export type AccountSession =
  /** Until the stored session has been read. */
  | { readonly phase: "loading" }
  /** `reason` is a sentence for the sign-in screen. `hasExpired`: the service has ended the session, and not the user. */
  | { readonly phase: "signedOut"; readonly reason?: string; readonly hasExpired?: boolean }
  | ({ readonly phase: "signedIn" } & AccountTokenResponse)

const accountSessionAtom = Atom.make<AccountSession>({ phase: "loading" }).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:account-session")
)

/**
 * The id of the account whose data is shown. Null while signed out, undefined until the stored session has been read.
 */
export const accountUserIdAtom = Atom.make((get): string | null | undefined => {
  const session = get(accountSessionAtom)
  if (session.phase === "loading") return undefined
  return session.phase === "signedIn" ? session.user.id : null
}).pipe(Atom.withLabel("mobile:account-user-id"))

const listeners = new Set<() => unknown>()

/**
 * Calls the listener after each change of the session: for data outside screens that belongs to one account. The listener reads
 * the new session itself. Signing in and out wait until the promises of all listeners have settled. The result unsubscribes.
 */
export const subscribeAccountSession = (listener: () => unknown): (() => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Only signing in and out may call this. Resolves when every listener is done, well or badly. */
export const setAccountSession = async (session: AccountSession): Promise<void> => {
  appAtomRegistry.set(accountSessionAtom, session)
  await Promise.allSettled(Array.from(listeners, async (listener) => listener()))
}

export const accountSession = (): AccountSession => appAtomRegistry.get(accountSessionAtom)

export const useAccountSession = (): AccountSession => useAtomValue(accountSessionAtom)

/** The token by which the account service, the AI service and the mailbox know the user. */
export const getDeviceToken = (): string | null => {
  const session = accountSession()
  return session.phase === "signedIn" ? session.token : null
}

export const getAccountUserId = (): string | null => appAtomRegistry.get(accountUserIdAtom) ?? null
