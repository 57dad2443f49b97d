import { EnvironmentAuthorizationError } from "@quarnix/contracts/environment/authorization"
import { WsRpcGroup } from "@quarnix/contracts/rpc/wsRpcGroup"
import * as Effect from "effect/Effect"
import type * as Layer from "effect/Layer"
import type * as Rpc from "effect/rpc/Rpc"
import type * as RpcGroup from "effect/rpc/RpcGroup"
import * as RpcSchema from "effect/rpc/RpcSchema"
import * as Stream from "effect/Stream"
import type { Computer } from "../computer.ts"
import { fileHandlers } from "../files/fileHandlers.ts"
import { orchestrationHandlers } from "../orchestration/orchestrationHandlers.ts"
import { isOffered, NOT_OFFERED, scopeOf } from "./methodRules.ts"
import { serverHandlers } from "./serverHandlers.ts"
import { CONNECTION_HEADER } from "./socketCalls.ts"

type Handler = (
  payload: unknown,
  options: { readonly headers: Record<string, string | undefined> }
) => unknown

type Rpcs = RpcGroup.Rpcs<typeof WsRpcGroup>

/** A stream of failures where the method answers with a stream, else one failure. */
const refuse = (rpc: Rpc.AnyWithProps, error: EnvironmentAuthorizationError) =>
  RpcSchema.isStreamSchema(rpc.successSchema) ? Stream.fail(error) : Effect.fail(error)

/** Answers every method of the group: those that nothing here serves with one common refusal. */
export const rpcHandlers = (computer: Computer): Layer.Layer<Rpc.ToHandler<Rpcs>> => {
  const served: Partial<Record<string, Handler>> = {
    ...serverHandlers(computer),
    ...fileHandlers(computer),
    ...orchestrationHandlers(computer)
  } as never

  const answer =
    (rpc: Rpc.AnyWithProps): Handler =>
    (payload, options) => {
      const requiredScope = scopeOf(rpc._tag)
      const handler = served[rpc._tag]
      if (handler === undefined || !isOffered(rpc._tag, computer.descriptor.capabilities)) {
        return refuse(rpc, new EnvironmentAuthorizationError({ message: NOT_OFFERED, requiredScope }))
      }
      const connection = computer.connections.find(options.headers[CONNECTION_HEADER])
      if (connection === undefined || !connection.session.scopes.includes(requiredScope)) {
        return refuse(
          rpc,
          new EnvironmentAuthorizationError({ message: "这部设备没有执行此操作的权限。", requiredScope })
        )
      }
      return handler(payload, options)
    }

  const handlers = [...WsRpcGroup.requests.values()].map((rpc) => [rpc._tag, answer(rpc as never)])
  return WsRpcGroup.toLayer(Object.fromEntries(handlers) as never)
}
