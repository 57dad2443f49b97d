import * as Rpc from "effect/rpc/Rpc"
import type * as RpcSchema from "effect/rpc/RpcSchema"
import * as Schema from "effect/Schema"
import { EnvironmentAuthorizationError } from "../environment/authorization.ts"

/** A payload or a reply without fields: an empty JSON object on the wire. */
export const EmptyRecord = Schema.Struct({})

/** By default a method takes an empty record, answers nothing, and fails only if the caller lacks the scope. */
export interface MethodOptions<
  Payload extends Schema.Top,
  Success extends Schema.Top,
  Errors extends ReadonlyArray<Schema.Top>
> {
  readonly payload?: Payload
  readonly success?: Success
  /** Besides `EnvironmentAuthorizationError`, which every method can answer. */
  readonly errors?: Errors
}

type ErrorUnion<Errors extends ReadonlyArray<Schema.Top>> = Schema.Union<
  readonly [typeof EnvironmentAuthorizationError, ...Errors]
>

const parts = (options: MethodOptions<Schema.Top, Schema.Top, ReadonlyArray<Schema.Top>>) => ({
  payload: options.payload ?? EmptyRecord,
  success: options.success ?? Schema.Void,
  error: Schema.Union([EnvironmentAuthorizationError, ...(options.errors ?? [])])
})

/** A method that answers once. */
export const declareRequest = <
  const Method extends string,
  Payload extends Schema.Top = typeof EmptyRecord,
  Success extends Schema.Top = Schema.Void,
  const Errors extends ReadonlyArray<Schema.Top> = readonly []
>(
  method: Method,
  options: MethodOptions<Payload, Success, Errors> = {}
) => Rpc.make(method, parts(options)) as Rpc.Rpc<Method, Payload, Success, ErrorUnion<Errors>>

/** A method that answers with values until either side ends it. `success` is the schema of one of them. */
export const declareStream = <
  const Method extends string,
  Payload extends Schema.Top = typeof EmptyRecord,
  Success extends Schema.Top = Schema.Void,
  const Errors extends ReadonlyArray<Schema.Top> = readonly []
>(
  method: Method,
  options: MethodOptions<Payload, Success, Errors> = {}
) =>
  Rpc.make(method, { ...parts(options), stream: true }) as unknown as Rpc.Rpc<
    Method,
    Payload,
    RpcSchema.Stream<Success, ErrorUnion<Errors>>,
    Schema.Never
  >
