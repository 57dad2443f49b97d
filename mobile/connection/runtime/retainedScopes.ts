import type { BackgroundScope } from "@quarnix/contracts/environment/backgroundActivity"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { makeListeners } from "@quarnix/shared/listeners"
import * as Effect from "effect/Effect"

// What the app looks at right now, so that computers keep that fresh. A scope is held by the subscriptions that
// show it, and let go with the last of them.

interface RetainedScope {
  readonly environmentId: EnvironmentId
  readonly scope: BackgroundScope
  holders: number
}

const retained = new Map<string, RetainedScope>()
const { subscribe, tell } = makeListeners()

const scopeOf = (method: string, input: unknown): BackgroundScope | undefined => {
  if (method === WS_METHODS.subscribeResourceTelemetry) return { type: "diagnostics" }
  if (method !== WS_METHODS.subscribeVcsStatus) return undefined
  const cwd = (input as { readonly cwd?: unknown } | null)?.cwd
  return typeof cwd === "string" ? { type: "vcs-status", cwd } : undefined
}

const release = (key: string) => {
  const held = retained.get(key)
  if (held === undefined || --held.holders > 0) return
  retained.delete(key)
  tell()
}

export const observeMobileBackgroundActivitySubscription = (subscription: {
  readonly environmentId: EnvironmentId
  readonly method: string
  readonly input: unknown
}): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    const { environmentId, input, method } = subscription
    const scope = scopeOf(method, input)
    if (scope === undefined) return Effect.void
    const key = JSON.stringify([environmentId, scope])
    const held = retained.get(key)
    if (held === undefined) {
      retained.set(key, { environmentId, scope, holders: 1 })
      tell()
    } else {
      held.holders++
    }
    return Effect.sync(() => release(key))
  })

export const retainedMobileBackgroundScopes = (
  environmentId: EnvironmentId
): ReadonlyArray<BackgroundScope> =>
  [...retained.values()].filter((held) => held.environmentId === environmentId).map(({ scope }) => scope)

export const onRetainedMobileBackgroundScopesChange = subscribe
