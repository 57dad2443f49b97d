import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Atom from "effect/reactivity/Atom"
import { clearCaseFileCache, inspectCaseFileCache } from "../../case-files/cache/caseFileCache"
import { readPublishedAgain } from "../../mailbox/offlineSync"
import { runtimeContextLayer } from "../../persistence/runtime"
import { clearAutomaticCaches, inspectAutomaticCaches } from "./automaticCaches"

const runtime = Atom.runtime(runtimeContextLayer)

export const clientCacheSummaryAtom = runtime
  .atom(inspectAutomaticCaches)
  .pipe(Atom.withLabel("mobile:client-cache:summary"))

export const caseFileCacheSummaryAtom = runtime
  .atom(Effect.tryPromise(inspectCaseFileCache))
  .pipe(Atom.withLabel("mobile:case-file-cache:summary"))

type ClientCacheClearTarget =
  | { readonly type: "all" }
  | { readonly type: "environment"; readonly environmentId: EnvironmentId }

// Clearing cannot be interrupted: leaving the page does not stop it halfway.

export const clearClientCacheAtom = runtime
  .fn((target: ClientCacheClearTarget, get) =>
    Effect.uninterruptible(
      Effect.tap(clearAutomaticCaches(target.type === "all" ? undefined : target.environmentId), () =>
        Effect.sync(() => {
          get.registry.refresh(clientCacheSummaryAtom)
          void readPublishedAgain()
        })
      )
    )
  )
  .pipe(Atom.withLabel("mobile:client-cache:clear"))

export const clearCaseFileCacheAtom = runtime
  .fn((_: void, get) =>
    Effect.uninterruptible(
      Effect.tap(
        Effect.tryPromise(() => clearCaseFileCache()),
        () => Effect.sync(() => get.registry.refresh(caseFileCacheSummaryAtom))
      )
    )
  )
  .pipe(Atom.withLabel("mobile:case-file-cache:clear"))
