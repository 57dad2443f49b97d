import * as Effect from "effect/Effect"
import * as Scope from "effect/Scope"
import { accountService } from "../account/accountService.ts"
import { computerKinds } from "../computers/computerIdentity.ts"
import type { ComputerKind } from "../computers/computerKind.ts"
import type { OpenRequest } from "../computers/relay/relayDesk.ts"
import { startComputers } from "../computers/startComputers.ts"
import type { ConsoleComputer } from "../console/consoleComputer.ts"
import { openTestPlace, serveTogether } from "../http/services.testing.ts"
import { mailboxService } from "../mailbox/mailboxService.ts"
import { relayService } from "./relayService.ts"

/** The account's services at one address, and behind them its computers: the office's, or those that are given. */
export const startTestRelay = async (
  kinds: ReadonlyArray<ComputerKind> = computerKinds(1, { cases: 0, conversations: 0 })
) => {
  const place = openTestPlace()
  const { accounts, scope, store } = place
  const started = startComputers(kinds, { ...place, host: "127.0.0.1", paceMs: 2 })
  const computers = await Effect.runPromise(Scope.provide(started, scope))
  const office: ConsoleComputer = computers[0]!
  const desks = computers.map(({ relayDesk }) => relayDesk)
  const { id: userId, phone } = accounts.known()[0]!
  for (const desk of desks) desk.accountId = userId
  const mailbox = mailboxService(store, accounts, desks)
  const services = [accountService(accounts), relayService(accounts, desks), mailbox] as const

  return {
    ...place,
    computers,
    mailbox,
    office,
    origin: await serveTogether(place, services),
    /** Signs one more device in to the computer's account. */
    signIn: (deviceId: string) => {
      const user = accounts.exchange(accounts.createExchangeCode(userId), {
        id: deviceId,
        label: deviceId,
        platform: "android"
      })
      return { ...user, phone }
    },
    /** The phone that the computer asks about, once it does. */
    request: async ({ relayDesk } = office): Promise<OpenRequest> => {
      while (relayDesk.request === null) await new Promise((resolve) => setTimeout(resolve, 5))
      return relayDesk.request
    }
  }
}

export type TestRelay = Awaited<ReturnType<typeof startTestRelay>>
