import { describe, it } from "@effect/vitest"
import { remoteHttpClientLayer } from "@quarnix/client-runtime/authorization/remoteHttpClient"
import * as Effect from "effect/Effect"
import * as Fiber from "effect/Fiber"
import * as TestClock from "effect/testing/TestClock"
import { expect } from "vitest"
import { type AccountClient, makeAccountClient } from "./accountClient"
import { errorFromResponse } from "./accountErrors"

const PHONE = { id: "phone-1", label: "手机", platform: "android" } as const
const SECRETS = ["correct horse", "246810", "token-of-the-session"] as const
const [PASSWORD, CODE, TOKEN] = SECRETS

const CALLS = {
  requestCode: (client: AccountClient) => client.requestCode("13800138000"),
  verify: (client: AccountClient) => client.verify("13800138000", CODE, PHONE),
  password: (client: AccountClient) => client.passwordLogin("13800138000", PASSWORD, PHONE),
  reset: (client: AccountClient) => client.resetPassword("13800138000", CODE, PASSWORD, PHONE),
  exchange: (client: AccountClient) => client.exchange(CODE, PHONE),
  logout: (client: AccountClient) => client.logout(TOKEN),
  devices: (client: AccountClient) => client.devices(TOKEN),
  profile: (client: AccountClient) => client.profile(TOKEN)
}

/** An account client whose service gives this answer, with the requests it sends and the refused tokens it reports. */
const setup = (answer: () => Response | Promise<Response>) => {
  const sent: Array<{ readonly url: string; readonly body: unknown; readonly headers: Headers }> = []
  const authFailures: Array<readonly [message: string, token: string]> = []
  const client = makeAccountClient(
    remoteHttpClientLayer(async (url, init) => {
      const text = init?.body ? await new Response(init.body).text() : ""
      sent.push({ url: String(url), body: text && JSON.parse(text), headers: new Headers(init?.headers) })
      return answer()
    }),
    (message, token) => authFailures.push([message, token])
  )
  return { client, sent, authFailures }
}

/** Every text that can be found from here: what prints as hidden or as bytes can still be sent in a report. */
const textsIn = (value: unknown, seen = new Set<unknown>()): ReadonlyArray<string> => {
  if (typeof value === "string") return [value]
  if (value instanceof Uint8Array) return [new TextDecoder().decode(value)]
  if (typeof value !== "object" || value === null || seen.has(value)) return []
  seen.add(value)
  return Reflect.ownKeys(value).flatMap((key) => textsIn(Reflect.get(value, key), seen))
}

const refused = (status: number, error: object | null) => () =>
  new Response(error === null ? "<h1>500</h1>" : JSON.stringify({ error }), { status })

describe("what the user reads", () => {
  it.each([
    ["password", 404, { code: "account_full" }, "密码登录暂不可用，请先用验证码登录"],
    ["reset", 404, {}, "密码登录暂不可用，请先用验证码登录"],
    ["verify", 404, { code: "account_full" }, "账号信箱容量已满，请稍后再同步。"],
    ["requestCode", 429, { code: "rate_limited", retryAfter: 30.2 }, "操作太频繁，请 31 秒后再试"],
    ["requestCode", 429, { code: "rate_limited", retryAfter: -5 }, "操作太频繁，请 1 秒后再试"],
    ["requestCode", 429, { code: "rate_limited", retryAfter: "30" }, "操作太频繁，请稍后再试"],
    ["password", 401, { code: "credentials_invalid" }, "手机号或密码错误"],
    ["profile", 401, null, "登录已过期，请重新登录。"],
    ["verify", 500, null, "请求失败，请稍后再试"],
    ["exchange", 500, null, "登录失败，请稍后再试"]
  ] as const)("%s, %d %j", (operation, status, error, message) => {
    expect(errorFromResponse(operation, status, error && { error }).message).toBe(message)
  })
})

describe("a refused token", () => {
  const cases = [
    ["devices", 403, { code: "user_blocked" }, "当前账号不可用"],
    ["profile", 401, null, "登录已过期，请重新登录。"],
    ["logout", 400, { code: "token_expired" }, "登录已过期，请重新登录。"]
  ] as const
  for (const [operation, status, error, message] of cases) {
    it.effect(`is reported with its sentence: ${operation}, ${status}`, () =>
      Effect.gen(function* () {
        const { authFailures, client } = setup(refused(status, error))
        yield* Effect.flip(CALLS[operation](client))
        expect(authFailures).toEqual([[message, TOKEN]])
      })
    )
  }

  it.effect("is not a wrong password, nor a service in trouble", () =>
    Effect.gen(function* () {
      const { authFailures, client } = setup(refused(401, { code: "credentials_invalid" }))
      yield* Effect.flip(CALLS.password(client))
      const broken = setup(refused(500, null))
      yield* Effect.flip(CALLS.profile(broken.client))
      expect([...authFailures, ...broken.authFailures]).toEqual([])
    })
  )
})

it.effect("sends what each request needs, and no more", () =>
  Effect.gen(function* () {
    const { client, sent } = setup(() => Response.json({ expiresIn: 300 }))
    yield* client.requestCode("13800138000")
    yield* client.requestCode("13800138000", "WELCOME")
    yield* client.logout(TOKEN)
    expect(sent.map(({ url, body }) => [url, body])).toEqual([
      ["https://service.test/auth/request-code", { phone: "13800138000" }],
      ["https://service.test/auth/request-code", { phone: "13800138000", inviteCode: "WELCOME" }],
      ["https://service.test/auth/logout", ""]
    ])
    expect(sent[2]?.headers.get("authorization")).toBe(`Bearer ${TOKEN}`)
  })
)

describe("an answer that is not what was agreed", () => {
  const token = { token: TOKEN, user: { id: "u", phone: "13800138000" } }

  it.effect("is taken with its defaults, but not with a wrong member", () =>
    Effect.gen(function* () {
      expect(yield* CALLS.verify(setup(() => Response.json(token)).client)).toEqual({
        ...token,
        tokenKind: "account",
        expiresAt: null
      })
      const odd = setup(() => Response.json({ ...token, tokenKind: "session" }))
      expect(yield* Effect.flip(CALLS.verify(odd.client))).toMatchObject({
        code: "invalid_response",
        status: 200,
        message: "请求失败，请稍后再试"
      })
    })
  )

  it.effect("leaves no secret in the error", () =>
    Effect.gen(function* () {
      const answers = [
        () =>
          Response.json({ token: { nested: TOKEN }, tokenKind: CODE, expiresAt: [PASSWORD], user: TOKEN }),
        refused(500, null),
        () => Promise.reject(new TypeError("Failed to fetch"))
      ]
      for (const answer of answers) {
        for (const call of Object.values(CALLS)) {
          const error = yield* (call(setup(answer).client) as Effect.Effect<unknown, unknown>).pipe(
            Effect.flip,
            Effect.catch(() => Effect.succeed("logged out"))
          )
          const texts = textsIn(error).join("\n")
          for (const secret of SECRETS) expect(texts).not.toContain(secret)
        }
      }
    })
  )
})

describe("a service that is away", () => {
  const silence = () => new Promise<Response>(() => undefined)
  const halfABody = () =>
    new Response(new ReadableStream({ start: (body) => body.enqueue(new TextEncoder().encode("{")) }))

  for (const [name, answer] of Object.entries({ silence, halfABody })) {
    it.effect(`is given ten seconds, to the end of its answer: ${name}`, () =>
      Effect.gen(function* () {
        const { authFailures, client } = setup(answer)
        const call = yield* Effect.forkChild(Effect.flip(CALLS.profile(client)))
        yield* TestClock.adjust("9999 millis")
        expect(call.pollUnsafe()).toBeUndefined()
        yield* TestClock.adjust("1 millis")
        expect(yield* Fiber.join(call)).toMatchObject({
          code: "timeout",
          status: 0,
          message: "网络连接失败，请检查网络"
        })
        expect(authFailures).toEqual([])
      })
    )
  }

  it.effect("is told from one that refuses", () =>
    Effect.gen(function* () {
      const { client } = setup(() => Promise.reject(new TypeError("Failed to fetch")))
      expect(yield* Effect.flip(CALLS.verify(client))).toMatchObject({
        code: "network_error",
        status: 0,
        message: "网络连接失败，请检查网络"
      })
    })
  )
})
