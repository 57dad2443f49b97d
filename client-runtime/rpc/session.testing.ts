import * as Effect from "effect/Effect"
import * as Stream from "effect/Stream"
import type { WsRpcProtocolClient } from "./endingClient.ts"
import type { RpcSession } from "./sessionFactory.ts"

/** A session that is ready and stays open. Calls that a test has not prepared end it with a defect. */
export const fakeSession = (
  parts: Partial<Omit<RpcSession, "client">> & { readonly client?: Partial<WsRpcProtocolClient> }
): RpcSession => {
  const unexpected = (what: string) => Effect.die(new Error(`unexpected call: ${what}`))
  return {
    initialConfig: unexpected("initialConfig"),
    subscribeServerConfig: () => Stream.fromEffect(unexpected("subscribeServerConfig")),
    refreshServerConfig: unexpected("refreshServerConfig"),
    ready: Effect.void,
    probe: Effect.void,
    gap: Effect.never,
    closed: Effect.never,
    ...parts,
    client: new Proxy(parts.client ?? {}, {
      get: (client, method) => Reflect.get(client, method) ?? (() => unexpected(String(method)))
    }) as WsRpcProtocolClient
  }
}
