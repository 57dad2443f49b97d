import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Layer from "effect/Layer"
import * as Scope from "effect/Scope"
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { accountService } from "../account/accountService.ts"
import { Accounts } from "../account/accounts.ts"
import { computerKinds } from "../computers/computerIdentity.ts"
import type { OpenRequest } from "../computers/relay/relayDesk.ts"
import { startComputers } from "../computers/startComputers.ts"
import type { ConsoleComputer } from "../console/consoleComputer.ts"
import { RecentRequests } from "../console/recentRequests.ts"
import { serve } from "../http/serve.ts"
import { serviceLayer } from "../http/service.ts"
import { mailboxService } from "../mailbox/mailboxService.ts"
import { openStore } from "../store.ts"
import { relayService } from "./relayService.ts"

/** The account's services at one address, as the product has them, and the office's computer behind them. */
export const startTestRelay = async () => {
  const data = mkdtempSync(path.join(tmpdir(), "veskora-relay-"))
  const store = openStore(data)
  const scope = Effect.runSync(Scope.make())
  const accounts = new Accounts(store)
  const requests = new RecentRequests()
  const place = { store, data, requests, host: "127.0.0.1", paceMs: 2 }
  const [office] = await Effect.runPromise(
    Scope.provide(startComputers(computerKinds(1, { cases: 0, conversations: 0 }), place), scope)
  )
  const { id: userId, phone } = accounts.known()[0]!
  office!.relayDesk.accountId = userId
  const mailbox = mailboxService(store, accounts, [office!.relayDesk])
  const services = [accountService(accounts), relayService(accounts, [office!.relayDesk]), mailbox]
  const origin = await Effect.runPromise(
    serve(Layer.mergeAll(...(services.map((each) => serviceLayer(each, requests)) as [Layer.Layer<never>])), {
      host: "127.0.0.1",
      port: 0
    }).pipe(Scope.provide(scope))
  )

  return {
    origin,
    office: office as ConsoleComputer,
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
    request: async (): Promise<OpenRequest> => {
      while (office!.relayDesk.request === null) await new Promise((resolve) => setTimeout(resolve, 5))
      return office!.relayDesk.request
    },
    stop: async () => {
      await Effect.runPromise(Scope.close(scope, Exit.void))
      store.close()
      rmSync(data, { recursive: true })
    }
  }
}

export type TestRelay = Awaited<ReturnType<typeof startTestRelay>>
