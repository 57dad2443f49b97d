import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Layer from "effect/Layer"
import * as Scope from "effect/Scope"
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { accountService } from "../account/accountService.ts"
import { Accounts } from "../account/accounts.ts"
import { RecentRequests } from "../console/recentRequests.ts"
import { serve } from "../http/serve.ts"
import { serviceLayer } from "../http/service.ts"
import { openStore } from "../store.ts"
import { aiService } from "./aiService.ts"

/** The AI service and the accounts that may use it, at one address. Answers come as fast as they are read. */
export const startTestAi = async () => {
  const data = mkdtempSync(path.join(tmpdir(), "veskora-ai-"))
  const store = openStore(data)
  const scope = Effect.runSync(Scope.make())
  const accounts = new Accounts(store)
  const requests = new RecentRequests()
  const ai = aiService(accounts, 1)
  const origin = await Effect.runPromise(
    serve(Layer.mergeAll(serviceLayer(accountService(accounts), requests), serviceLayer(ai, requests)), {
      host: "127.0.0.1",
      port: 0
    }).pipe(Scope.provide(scope))
  )
  return {
    origin,
    ai,
    accounts,
    requests,
    /** A folder for whatever the test keeps. */
    data,
    /** Signs a phone in to the account of that number, which may be new. */
    signIn: (phone = accounts.known()[0]!.phone) => {
      accounts.invites.create(Date.now())
      accounts.requestCode(phone, accounts.invites.open(Date.now())[0]?.code)
      const [message] = accounts.smsCodes.messages(Date.now())
      return accounts.verify(phone, message!.code, { id: "phone", label: "手机", platform: "android" })
    },
    stop: async () => {
      await Effect.runPromise(Scope.close(scope, Exit.void))
      store.close()
      rmSync(data, { recursive: true })
    }
  }
}

export type TestAi = Awaited<ReturnType<typeof startTestAi>>
