import {
  EnvironmentAuthHttpApi,
  EnvironmentMetadataHttpApi
} from "@quarnix/contracts/environment/environmentAuthHttp"
import { EnvironmentOrchestrationHttpApi } from "@quarnix/contracts/environment/environmentOrchestrationHttp"
import * as HttpApi from "effect/http-api/HttpApi"
import * as HttpApiClient from "effect/http-api/HttpApiClient"
import { environmentEndpointUrl } from "./endpointUrls.ts"

/** The routes that this client uses: declaring all of them would load every schema at start-up. */
const EnvironmentHttpApi = HttpApi.make("environment").add(
  EnvironmentMetadataHttpApi,
  EnvironmentAuthHttpApi,
  EnvironmentOrchestrationHttpApi
)

const at = (httpBaseUrl: string) => ({ baseUrl: environmentEndpointUrl(httpBaseUrl, "/") })

export const makeClient = (httpBaseUrl: string) => HttpApiClient.make(EnvironmentHttpApi, at(httpBaseUrl))

/** Gives the full address of each route, for code that has to name the address without calling it. */
export const makeEnvironmentHttpApiUrlBuilder = (httpBaseUrl: string) =>
  HttpApiClient.urlBuilder(EnvironmentHttpApi, at(httpBaseUrl))
