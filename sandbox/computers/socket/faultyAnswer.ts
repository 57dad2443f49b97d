import { EnvironmentAuthorizationError } from "@quarnix/contracts/environment/authorization"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import type * as Rpc from "effect/rpc/Rpc"
import * as RpcSchema from "effect/rpc/RpcSchema"
import * as Schema from "effect/Schema"
import * as Stream from "effect/Stream"
import type { CallFault } from "../../faults.ts"

/** What a handler answers with: once, or with all that a subscriber is told. */
export type Answer = Effect.Effect<unknown, unknown> | Stream.Stream<unknown, unknown>

export const isSubscription = (rpc: Rpc.AnyWithProps): boolean => RpcSchema.isStreamSchema(rpc.successSchema)

/**
 * The error for a refused call: the first of the method's own errors that can carry the message, or else one that any
 * method can fail with.
 */
const failureOf = (
  { errorSchema, successSchema }: Rpc.AnyWithProps,
  { message = "电脑没有接受这次操作。", details }: CallFault
) => {
  const errors = RpcSchema.isStreamSchema(successSchema) ? successSchema.error : errorSchema
  const { members } = errors as Schema.Union<ReadonlyArray<Schema.Codec<unknown> & { identifier?: string }>>
  for (const error of members) {
    const encoded = { _tag: error.identifier, reason: "failed", code: "failed", ...details, message }
    const failure = Schema.decodeUnknownOption(error)(encoded)
    if (Option.isSome(failure) && (failure.value as Error).message === message) return failure.value
  }
  return new EnvironmentAuthorizationError({ message, requiredScope: "orchestration:operate" })
}

/** The method's answer with what is to go wrong with it. `drop` ends the connection that the call came over. */
export const faultyAnswer = (
  rpc: Rpc.AnyWithProps,
  fault: CallFault,
  answer: () => Answer,
  drop: Effect.Effect<void>
): Answer => {
  const dropped = Effect.andThen(drop, Effect.never)
  const before = Effect.gen(function* () {
    yield* Effect.sleep(fault.delayMs ?? 0)
    if (fault.as === "refuse") return yield* Effect.fail(failureOf(rpc, fault))
    if (fault.as === "silence") return yield* Effect.never
    if (fault.as === "drop-before") return yield* dropped
  })
  const dropsAfter = fault.as === "drop-after"
  if (isSubscription(rpc)) {
    const all = Stream.suspend(answer as () => Stream.Stream<unknown, unknown>)
    const told = dropsAfter ? Stream.concat(Stream.take(all, 1), Stream.fromEffect(dropped)) : all
    return Stream.unwrap(Effect.as(before, told))
  }
  const once = Effect.suspend(answer as () => Effect.Effect<unknown, unknown>)
  return Effect.andThen(before, dropsAfter ? Effect.andThen(once, dropped) : once)
}
