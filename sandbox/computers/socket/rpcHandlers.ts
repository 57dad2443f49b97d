import {
  type AuthEnvironmentScope,
  EnvironmentAuthorizationError
} from "@quarnix/contracts/environment/authorization"
import { WsRpcGroup } from "@quarnix/contracts/rpc/wsRpcGroup"
import * as Effect from "effect/Effect"
import type * as Layer from "effect/Layer"
import type * as Rpc from "effect/rpc/Rpc"
import type * as RpcGroup from "effect/rpc/RpcGroup"
import * as Stream from "effect/Stream"
import { callName, takeCallFault } from "../../faults.ts"
import type { Computer } from "../computer.ts"
import type { ServedMethods } from "../computerFeature.ts"
import type { Capability } from "../computerKind.ts"
import { NOT_OFFERED } from "../refusal.ts"
import { CONNECTION_HEADER } from "./connections.ts"
import { type Answer, faultyAnswer, isSubscription } from "./faultyAnswer.ts"

type Handler = (payload: unknown, options: { readonly headers: Record<string, string | undefined> }) => Answer

interface Served {
  readonly handler: Handler
  readonly requiredScope: AuthEnvironmentScope
  readonly capability: Capability | undefined
}

type Rpcs = RpcGroup.Rpcs<typeof WsRpcGroup>

const byName = (methods: ReadonlyArray<ServedMethods>): ReadonlyMap<string, Served> =>
  new Map(
    methods.flatMap(({ capability, reads, changes }) => {
      const served = (handlers: object = {}, requiredScope: AuthEnvironmentScope) =>
        Object.entries(handlers).map(
          ([name, handler]: [string, Handler]) => [name, { handler, requiredScope, capability }] as const
        )
      return [...served(reads, "orchestration:read"), ...served(changes, "orchestration:operate")]
    })
  )

/** Answers every method of the group: those that no feature serves with one common refusal. */
export const rpcHandlers = (
  computer: Computer,
  methods: ReadonlyArray<ServedMethods>
): Layer.Layer<Rpc.ToHandler<Rpcs>> => {
  const served = byName(methods)

  const properAnswer = (rpc: Rpc.AnyWithProps, ...[payload, options]: Parameters<Handler>): Answer => {
    const refuse = (message: string, requiredScope: AuthEnvironmentScope) => {
      const error = new EnvironmentAuthorizationError({ message, requiredScope })
      return isSubscription(rpc) ? Stream.fail(error) : Effect.fail(error)
    }
    const method = served.get(rpc._tag)
    if (method === undefined) return refuse(NOT_OFFERED, "orchestration:operate")
    const { capability, handler, requiredScope } = method
    if (capability !== undefined && !computer.descriptor.capabilities[capability]) {
      return refuse(NOT_OFFERED, requiredScope)
    }
    const connection = computer.connections.find(options.headers[CONNECTION_HEADER])
    return connection?.session.scopes.includes(requiredScope) === true
      ? handler(payload, options)
      : refuse("这部设备没有执行此操作的权限。", requiredScope)
  }

  const answer =
    (rpc: Rpc.AnyWithProps): Handler =>
    (payload, options) => {
      const proper = () => properAnswer(rpc, payload, options)
      const fault = takeCallFault(computer.faults, callName(rpc._tag, payload))
      if (fault === null) return proper()
      const key = options.headers[CONNECTION_HEADER]
      return faultyAnswer(
        rpc,
        fault,
        proper,
        computer.connections.drop((connection) => connection.key === key)
      )
    }

  const handlers = [...WsRpcGroup.requests.values()].map((rpc) => [rpc._tag, answer(rpc as never)])
  return WsRpcGroup.toLayer(Object.fromEntries(handlers) as never)
}
