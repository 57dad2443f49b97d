import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Layer from "effect/Layer"
import * as Scope from "effect/Scope"
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { accountService } from "../account/accountService.ts"
import { Accounts } from "../account/accounts.ts"
import { type ComputerKind, computerKinds } from "../computers/computerIdentity.ts"
import type { OpenRequest } from "../computers/relay/relayDesk.ts"
import { startComputers } from "../computers/startComputers.ts"
import type { ConsoleComputer } from "../console/consoleComputer.ts"
import { RecentRequests } from "../console/recentRequests.ts"
import { serve } from "../http/serve.ts"
import { serviceLayer } from "../http/service.ts"
import { mailboxService } from "../mailbox/mailboxService.ts"
import { openStore } from "../store.ts"
import { relayService } from "./relayService.ts"

/** The account's services at one address, as the product has them, and behind them its computers: the office's, or those. */
export const startTestRelay = async (
  kinds: ReadonlyArray<ComputerKind> = computerKinds(1, { cases: 0, conversations: 0 })
) => {
  const data = mkdtempSync(path.join(tmpdir(), "veskora-relay-"))
  const store = openStore(data)
  const scope = Effect.runSync(Scope.make())
  const accounts = new Accounts(store)
  const requests = new RecentRequests()
  const place = { store, data, requests, host: "127.0.0.1", paceMs: 2 }
  const computers = await Effect.runPromise(Scope.provide(startComputers(kinds, place), scope))
  const [office] = computers
  const desks = computers.map(({ relayDesk }) => relayDesk)
  const { id: userId, phone } = accounts.known()[0]!
  for (const desk of desks) desk.accountId = userId
  const mailbox = mailboxService(store, accounts, desks)
  const services = [accountService(accounts), relayService(accounts, desks), mailbox]
  const origin = await Effect.runPromise(
    serve(Layer.mergeAll(...(services.map((each) => serviceLayer(each, requests)) as [Layer.Layer<never>])), {
      host: "127.0.0.1",
      port: 0
    }).pipe(Scope.provide(scope))
  )

  return {
    origin,
    office: office as ConsoleComputer,
    computers,
    accounts,
    requests,
    mailbox,
    store,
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
    request: async ({ relayDesk } = office!): Promise<OpenRequest> => {
      while (relayDesk.request === null) await new Promise((resolve) => setTimeout(resolve, 5))
      return relayDesk.request
    },
    stop: async () => {
      await Effect.runPromise(Scope.close(scope, Exit.void))
      store.close()
      rmSync(data, { recursive: true })
    }
  }
}

export type TestRelay = Awaited<ReturnType<typeof startTestRelay>>
