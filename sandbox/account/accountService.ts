/*
 * Puts the account operations on HTTP. A POST body is decoded, its fields are passed to a method
 * of `Accounts`, and the result goes back as JSON; the other routes pass on the bearer token from
 * the headers instead. An `AccountRefusal` thrown on the way becomes an answer with its own status
 * and body, while any other error stays a defect.
 */
import { AccountDevice } from "@quarnix/contracts/account/accountService"
import * as Effect from "effect/Effect"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import * as Schema from "effect/Schema"
import { FaultSwitches, NO_SERVICE_FAULTS } from "../faults.ts"
import { bearerToken } from "../http/bearerToken.ts"
import type { Service } from "../http/service.ts"
import { AccountRefusal } from "./accountRefusal.ts"
import type { Accounts } from "./accounts.ts"

/** What a sign-in form may leave empty is empty text here: the refusal then names the field. */
const Body = Schema.Struct({
  phone: Schema.optionalKey(Schema.String),
  inviteCode: Schema.optionalKey(Schema.String),
  code: Schema.optionalKey(Schema.String),
  password: Schema.optionalKey(Schema.String),
  device: Schema.optionalKey(Schema.Unknown)
})
type Body = typeof Body.Type

/**
 * A missing field passes, but a field of the wrong type does not: `{"phone": 5}` ends here as
 * `request_invalid`. `device` is let through unread, so that `deviceOf` can refuse it by name.
 */
const readBody = HttpServerRequest.schemaBodyJson(Body).pipe(
  Effect.mapError(() => new AccountRefusal({ code: "request_invalid" }))
)

const isAccountDevice = Schema.is(AccountDevice)

/**
 * Throws, so call it only within `ask`. As an argument it runs before the account method, so a bad
 * device is refused before a code is spent or a password try counted.
 */
const deviceOf = ({ device }: Body): AccountDevice => {
  // Signing in replaces the token with the same user and device id, so devices that shared an
  // empty id would sign each other out.
  if (!isAccountDevice(device) || device.id === "") throw new AccountRefusal({ code: "device_invalid" })
  return device
}

/** Runs what the accounts do, and tells the refusals they throw from faults of our own. */
const ask = <A>(accounts: () => A | Promise<A>) =>
  Effect.tryPromise({
    // The async wrapper lets plain results, promises and synchronous throws all take the same
    // path.
    try: async () => accounts(),
    catch: (error) => error
  }).pipe(Effect.catch((error) => (error instanceof AccountRefusal ? Effect.fail(error) : Effect.die(error))))

/**
 * `logout` returns undefined and so gets an empty response. The header is set after the catch, so
 * that refusals carry it as well as answers with tokens.
 */
const asJson = <R>(answer: Effect.Effect<unknown, AccountRefusal, R>) =>
  answer.pipe(
    Effect.map((body) =>
      body === undefined ? HttpServerResponse.empty() : HttpServerResponse.jsonUnsafe(body)
    ),
    Effect.catch((refusal) =>
      Effect.succeed(HttpServerResponse.jsonUnsafe(refusal.body, { status: refusal.status }))
    ),
    Effect.map(HttpServerResponse.setHeader("cache-control", "no-store"))
  )

const post = (path: `/${string}`, answer: (body: Body) => unknown) =>
  HttpRouter.route("POST", path, asJson(Effect.flatMap(readBody, (body) => ask(() => answer(body)))))

const withToken = (method: "GET" | "POST", path: `/${string}`, answer: (token: string) => unknown) =>
  HttpRouter.route(
    method,
    path,
    asJson(
      Effect.flatMap(HttpServerRequest.HttpServerRequest, ({ headers }) =>
        ask(() => answer(bearerToken(headers)))
      )
    )
  )

/**
 * Absent text becomes "" and meets the checks of `Accounts`: `{}` sent to `/auth/request-code` is
 * answered with `phone_invalid`. `inviteCode` may stay undefined, because a known number needs
 * none.
 */
const accountRoutes = (accounts: Accounts) => [
  post("/auth/request-code", ({ phone = "", inviteCode }) => accounts.requestCode(phone, inviteCode)),
  post("/auth/verify", (body) => accounts.verify(body.phone ?? "", body.code ?? "", deviceOf(body))),
  post("/auth/password", (body) =>
    accounts.passwordLogin(body.phone ?? "", body.password ?? "", deviceOf(body))
  ),
  post("/auth/reset", (body) =>
    accounts.resetPassword(body.phone ?? "", body.code ?? "", body.password ?? "", deviceOf(body))
  ),
  post("/auth/exchange", (body) => accounts.exchange(body.code ?? "", deviceOf(body))),
  withToken("POST", "/auth/logout", (token) => accounts.logout(token)),
  withToken("GET", "/auth/devices", (token) => accounts.devices(token)),
  withToken("GET", "/v1/profile", (token) => accounts.profile(token))
]

/** Everything that the app asks of the account service. */
export const accountService = (accounts: Accounts): Service => ({
  name: "账号服务",
  faults: new FaultSwitches(NO_SERVICE_FAULTS),
  routes: accountRoutes(accounts),
  buttons: {
    "expire-tokens": { label: "让所有登录过期", press: Effect.sync(() => accounts.expireTokens()) }
  }
})
