import * as Layer from "effect/Layer"
import {
  directLayer,
  type RemoteEnvironmentAuthorization
} from "../authorization/remoteEnvironmentAuthorization.ts"
import { layerWithOptions as connectionsWith } from "../connection/application.ts"
import type { RpcSessionOptions } from "../rpc/sessionFactory.ts"
import * as CloudAuthorization from "./cloudAuthorization.ts"
import * as RelayEnvironmentDiscovery from "./environmentDiscovery.ts"

type Authorization<E, R> = Layer.Layer<RemoteEnvironmentAuthorization, E, R>

const direct = <E, R>(options: RpcSessionOptions, authorization: Authorization<E, R>) =>
  connectionsWith(options).pipe(Layer.provideMerge(authorization))

const managed = <E, R>(options: RpcSessionOptions, authorization: Authorization<E, R>) =>
  Layer.merge(connectionsWith(options), RelayEnvironmentDiscovery.layer).pipe(
    Layer.provideMerge(authorization)
  )

/**
 * The connection graph with its authorization. With the managed relay it also discovers the computers of the cloud
 * account, and reaches them with that account. An authorization that is given takes the place of the usual one.
 */
export function layerWithOptions<
  E = Layer.Error<typeof CloudAuthorization.layer>,
  R = Layer.Services<typeof CloudAuthorization.layer>
>(
  options: RpcSessionOptions,
  hasManagedRelay?: true,
  authorization?: Authorization<E, R>
): ReturnType<typeof managed<E, R>>
export function layerWithOptions<E = Layer.Error<typeof directLayer>, R = Layer.Services<typeof directLayer>>(
  options: RpcSessionOptions,
  hasManagedRelay: false,
  authorization?: Authorization<E, R>
): ReturnType<typeof direct<E, R>>
export function layerWithOptions(
  options: RpcSessionOptions,
  hasManagedRelay = true,
  authorization?: Authorization<any, any>
) {
  return hasManagedRelay
    ? managed(options, authorization ?? CloudAuthorization.layer)
    : direct(options, authorization ?? directLayer)
}

export const layer = layerWithOptions({})
