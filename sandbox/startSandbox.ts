import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import { Accounts } from "./account/accounts.ts"
import { accountService } from "./account/accountService.ts"
import { aiService } from "./ai/aiService.ts"
import { computerKinds } from "./computers/computerIdentity.ts"
import { startComputers } from "./computers/startComputers.ts"
import { consoleRoutes } from "./console/consoleRoutes.ts"
import { RecentRequests } from "./console/recentRequests.ts"
import { appFromBundler } from "./http/appFromBundler.ts"
import { builtApp } from "./http/builtApp.ts"
import { serve } from "./http/serve.ts"
import { serviceLayer } from "./http/service.ts"
import { mailboxService } from "./mailbox/mailboxService.ts"
import { isAddress, type SandboxOptions } from "./options.ts"
import { relayService } from "./relay/relayService.ts"
import { siteService } from "./site/siteService.ts"
import type { Store } from "./store.ts"
import { AppReleases, appReleaseService } from "./updates/appReleases.ts"
import { ensureSigningKey } from "./updates/signingKey.ts"

/** What the first line on standard output says, as JSON, once everything answers. */
export interface SandboxReady {
  readonly ready: true
  readonly app: string
  /** The same origin as the app's, so that the app finds its account service whatever the port. */
  readonly account: string
  readonly console: string
  readonly computers: ReadonlyArray<{
    readonly environmentId: string
    readonly label: string
    readonly origin: string
    readonly pairingLink: string | null
  }>
}

/** Starts every service, for as long as the scope lasts; then closes the store. */
export const startSandbox = Effect.fnUntraced(function* (options: SandboxOptions, store: Store) {
  yield* Effect.addFinalizer(() => Effect.sync(() => store.close()))
  const requests = new RecentRequests()
  const accounts = new Accounts(store)
  const { computers: count, data, host, practice } = options
  const computers = yield* startComputers(computerKinds(count, practice), { store, data, host, requests })
  const [owner] = accounts.known()
  const desks = computers.map(({ relayDesk }) => relayDesk)
  for (const desk of desks) desk.accountId = owner?.id ?? null
  yield* Effect.promise(ensureSigningKey)
  const releases = new AppReleases(options.app)
  const services = {
    account: accountService(accounts),
    ai: aiService(accounts, { requests }),
    relay: relayService(accounts, desks),
    mailbox: mailboxService(store, accounts, desks),
    site: siteService(),
    ...(!isAddress(options.app) && { app: appReleaseService(releases) })
  }

  const app = yield* serve(
    Layer.mergeAll(
      isAddress(options.app) ? appFromBundler(options.app) : builtApp(options.app, releases),
      ...Object.values(services).map((service) => serviceLayer(service, requests)),
      consoleRoutes({ accounts, services, computers, requests })
    ),
    options
  )

  const ready: SandboxReady = {
    ready: true,
    app,
    account: app,
    console: `${app}/console`,
    computers: yield* Effect.forEach(computers, ({ environmentId, origin, state }) =>
      Effect.map(state, ({ label, pairingLink }) => ({ environmentId, label, origin, pairingLink }))
    )
  }
  return ready
})
