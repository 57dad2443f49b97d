import type { ThreadId } from "@quarnix/contracts/identifiers"
import type {
  OrchestrationThreadDetailSnapshot,
  OrchestrationThreadDetailWindow
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Cause from "effect/Cause"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as HttpClient from "effect/http/HttpClient"
import * as Layer from "effect/Layer"
import type * as Option from "effect/Option"
import { environmentEndpointUrl } from "../../authorization/endpointUrls.ts"
import type { PreparedConnection } from "../../connection/preparedConnection.ts"
import {
  type EnvironmentHttpAccess,
  environmentHttpAuthority,
  executeAuthenticatedEnvironmentHttpRequest,
  optionalSnapshot
} from "../environmentHttp.ts"

const fetchEnvironmentThreadSnapshot = Effect.fn("clientRuntime.state.fetchEnvironmentThreadSnapshot")((
  input: EnvironmentHttpAccess & {
    readonly threadId: ThreadId
    readonly window?: OrchestrationThreadDetailWindow | undefined
  }
) => {
  const { threadId, window: query = {} } = input
  return executeAuthenticatedEnvironmentHttpRequest({
    ...input,
    method: "GET",
    url: (httpBaseUrl) =>
      environmentEndpointUrl(httpBaseUrl, `/api/orchestration/threads/${encodeURIComponent(threadId)}`),
    request: ({ client, headers }) =>
      client.orchestration.threadSnapshot({ params: { threadId }, query, headers })
  })
})

/** Brings a thread to the screen before its subscription does, and its earlier turns, where it can. */
export class ThreadSnapshotLoader extends Context.Service<
  ThreadSnapshotLoader,
  {
    readonly load: (
      prepared: PreparedConnection,
      threadId: ThreadId,
      window?: OrchestrationThreadDetailWindow
    ) => Effect.Effect<Option.Option<OrchestrationThreadDetailSnapshot>>
  }
>()("@quarnix/client-runtime/state/threadSnapshotHttp/ThreadSnapshotLoader") {}

export const threadSnapshotLoaderLayer = Layer.effect(
  ThreadSnapshotLoader,
  Effect.gen(function* () {
    const http = yield* HttpClient.HttpClient
    const authority = yield* environmentHttpAuthority
    return ThreadSnapshotLoader.of({
      load: (prepared, threadId, window) =>
        optionalSnapshot(
          prepared,
          fetchEnvironmentThreadSnapshot({ ...authority, prepared, threadId, window }),
          (cause) => {
            const error = Cause.squash(cause)
            const isUnknownThread =
              typeof error === "object" &&
              error !== null &&
              "_tag" in error &&
              error._tag === "EnvironmentResourceNotFoundError"
            return isUnknownThread
              ? Effect.logDebug(
                  "Thread snapshot not found over HTTP; deferring to the socket subscription."
                ).pipe(Effect.annotateLogs({ threadId }))
              : logWarningOf({ threadId })(
                  "Could not load the thread snapshot over HTTP; using the socket snapshot instead."
                )(error)
          }
        ).pipe(Effect.provideService(HttpClient.HttpClient, http))
    })
  })
)
