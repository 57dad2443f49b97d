import type { ConnectionState } from "@quarnix/client-runtime/connection/connectionState"
import type { PreparedConnection } from "@quarnix/client-runtime/connection/preparedConnection"
import { preparedConnectionFixture } from "@quarnix/client-runtime/connection/preparedConnection.testing"
import { connectionByHand } from "@quarnix/client-runtime/connection/supervisor.testing"
import { EnvironmentCacheStore } from "@quarnix/client-runtime/platform/persistence"
import { fakeSession } from "@quarnix/client-runtime/rpc/session.testing"
import { ShellSnapshotLoader } from "@quarnix/client-runtime/state/shell/shellSnapshotHttp"
import { ThreadSnapshotLoader } from "@quarnix/client-runtime/state/threads/threadSnapshotHttp"
import {
  ORCHESTRATION_WS_METHODS,
  OrchestrationDispatchCommandError
} from "@quarnix/contracts/orchestration/orchestrationMethods"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import { settled } from "@quarnix/shared/settled.testing"
import * as SecureRandom from "effect/crypto/SecureRandom"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import { RpcClientError } from "effect/rpc/RpcClientError"
import { SocketCloseError } from "effect/socket/Socket"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"

const lost = new RpcClientError({ reason: new SocketCloseError({ code: 1006 }) })

interface HeldCommand {
  readonly command: { readonly type: string }
  readonly accept: () => Promise<void>
  readonly refuse: (message: string) => Promise<void>
  /** Ends the connection before the answer. */
  readonly lose: () => Promise<void>
}

/** A computer that keeps each command until the test has it answered, for a phone that remembers nothing. */
export const officeByHand = () => {
  const office = Effect.runSync(connectionByHand)
  const sent: Array<HeldCommand> = []
  const dispatch = ({ commandId: _, ...command }: { readonly commandId: string; readonly type: string }) =>
    Effect.gen(function* () {
      const receipt = yield* Deferred.make<
        { readonly sequence: number },
        OrchestrationDispatchCommandError | RpcClientError
      >()
      sent.push({
        command,
        accept: () => (Effect.runSync(Deferred.succeed(receipt, { sequence: 1 })), settled()),
        refuse: (message) => {
          Effect.runSync(Deferred.fail(receipt, new OrchestrationDispatchCommandError({ message })))
          return settled()
        },
        lose: () => (Effect.runSync(Deferred.fail(receipt, lost)), settled())
      })
      return yield* Deferred.await(receipt)
    })
  return {
    environmentId: office.environmentId,
    sent,
    connectionAtomRuntime: Atom.runtime(
      Layer.mergeAll(
        office.registry,
        Layer.mock(EnvironmentCacheStore, {
          loadShell: () => Effect.succeedNone,
          saveShell: () => Effect.void,
          loadThread: () => Effect.succeedNone,
          saveThread: () => Effect.void,
          loadServerConfig: () => Effect.succeedNone,
          saveServerConfig: () => Effect.void
        }),
        Layer.succeed(ShellSnapshotLoader, { load: () => Effect.succeedNone }),
        Layer.succeed(ThreadSnapshotLoader, { load: () => Effect.succeedNone }),
        Layer.succeed(
          SecureRandom.SecureRandom,
          SecureRandom.make((size) => crypto.getRandomValues(new Uint8Array(size)))
        )
      )
    ),
    /** Connects the computer. `client` answers what is asked beside the commands. */
    connect: (config: ServerConfig, client: object, way: Partial<PreparedConnection> = {}) => {
      const prepared = preparedConnectionFixture(way)
      Effect.runSync(SubscriptionRef.set(office.supervisor.prepared, Option.some(prepared)))
      const session = fakeSession({
        initialConfig: Effect.succeed(config),
        subscribeServerConfig: () => Stream.never,
        client: { [ORCHESTRATION_WS_METHODS.dispatchCommand]: dispatch, ...client } as never
      })
      Effect.runSync(office.connected(session))
    },
    lose: (state: Partial<ConnectionState> = { phase: "connecting" }) => Effect.runSync(office.lost(state))
  }
}
