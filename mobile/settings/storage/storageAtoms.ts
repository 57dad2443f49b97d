import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Atom from "effect/reactivity/Atom"
import { clearPapers, followPapers, inspectPapers } from "../../case-files/papers/papersOnPhone"
import { fetchAllRecordsAgain } from "../../mailbox/offlineSync"
import { runtimeContextLayer } from "../../persistence/runtime"
import { clearAutomaticClientCaches, inspectAutomaticCaches } from "./automaticCaches"

const runtime = Atom.runtime(runtimeContextLayer)

export const clientCacheSummaryAtom = runtime
  .atom(inspectAutomaticCaches)
  .pipe(Atom.withLabel("mobile:client-cache:summary"))

export const papersSummaryAtom = runtime
  .atom((get) => {
    // A computer may tell only now that it has deleted a case.
    followPapers(get)
    return inspectPapers
  })
  .pipe(Atom.withLabel("mobile:papers:summary"))

type ClientCacheClearTarget =
  | { readonly type: "all" }
  | { readonly type: "environment"; readonly environmentId: EnvironmentId }

// Clearing cannot be interrupted: leaving the page does not stop it halfway.

export const clearClientCacheAtom = runtime
  .fn((target: ClientCacheClearTarget, get) =>
    Effect.uninterruptible(
      Effect.tap(clearAutomaticClientCaches(target.type === "all" ? undefined : target.environmentId), () =>
        Effect.sync(() => {
          get.registry.refresh(clientCacheSummaryAtom)
          void fetchAllRecordsAgain()
        })
      )
    )
  )
  .pipe(Atom.withLabel("mobile:client-cache:clear"))

export const clearPapersAtom = runtime
  .fn((_: void, get) =>
    Effect.uninterruptible(
      Effect.tap(clearPapers(), () => Effect.sync(() => get.registry.refresh(papersSummaryAtom)))
    )
  )
  .pipe(Atom.withLabel("mobile:papers:clear"))
