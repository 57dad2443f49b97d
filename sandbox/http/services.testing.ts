import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Layer from "effect/Layer"
import * as Scope from "effect/Scope"
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { Accounts } from "../account/accounts.ts"
import { RecentRequests } from "../console/recentRequests.ts"
import { openStore } from "../store.ts"
import { serve } from "./serve.ts"
import { type Service, serviceLayer } from "./service.ts"

/** What services of one test share. All of it ends with them. */
export const openTestPlace = (now?: () => number) => {
  const data = mkdtempSync(path.join(tmpdir(), "veskora-services-"))
  const store = openStore(data)
  const scope = Effect.runSync(Scope.make())
  return {
    data,
    store,
    accounts: new Accounts(store, now),
    requests: new RecentRequests(),
    scope,
    stop: async () => {
      await Effect.runPromise(Scope.close(scope, Exit.void))
      store.close()
      rmSync(data, { recursive: true })
    }
  }
}

/** Serves them at one address, and answers with it. */
export const serveTogether = (
  { requests, scope }: ReturnType<typeof openTestPlace>,
  [first, ...others]: readonly [Service, ...ReadonlyArray<Service>]
): Promise<string> => {
  const layerOf = (service: Service) => serviceLayer(service, requests)
  const routes = Layer.mergeAll(layerOf(first), ...others.map(layerOf))
  return Effect.runPromise(serve(routes, { host: "127.0.0.1", port: 0 }).pipe(Scope.provide(scope)))
}
