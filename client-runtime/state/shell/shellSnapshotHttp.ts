import type { OrchestrationShellSnapshot } from "@quarnix/contracts/orchestration/orchestrationReadModel"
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

const fetchEnvironmentShellSnapshot = Effect.fn("clientRuntime.state.fetchEnvironmentShellSnapshot")(
  (input: EnvironmentHttpAccess) =>
    executeAuthenticatedEnvironmentHttpRequest({
      ...input,
      method: "GET",
      url: (httpBaseUrl) => environmentEndpointUrl(httpBaseUrl, "/api/orchestration/shell"),
      request: ({ client, headers }) => client.orchestration.shellSnapshot({ headers })
    })
)

/** Brings a computer's list to the screen before its subscription does, where it can. */
export class ShellSnapshotLoader extends Context.Service<
  ShellSnapshotLoader,
  {
    readonly load: (prepared: PreparedConnection) => Effect.Effect<Option.Option<OrchestrationShellSnapshot>>
  }
>()("@quarnix/client-runtime/state/shellSnapshotHttp/ShellSnapshotLoader") {}

export const shellSnapshotLoaderLayer = Layer.effect(
  ShellSnapshotLoader,
  Effect.gen(function* () {
    const http = yield* HttpClient.HttpClient
    const authority = yield* environmentHttpAuthority
    return ShellSnapshotLoader.of({
      load: (prepared) =>
        optionalSnapshot(prepared, fetchEnvironmentShellSnapshot({ ...authority, prepared }), (cause) =>
          logWarningOf()(
            "Could not load the environment shell snapshot over HTTP; using the socket snapshot instead."
          )(Cause.squash(cause))
        ).pipe(Effect.provideService(HttpClient.HttpClient, http))
    })
  })
)
