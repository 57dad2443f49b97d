import { readFileSync, readdirSync } from "node:fs"
import * as path from "node:path"
import { afterEach, beforeEach, describe, expect, it } from "vitest"
import type { FaultSwitches, ServiceFaults } from "../faults.ts"
import { openTestPlace, serveTogether } from "../http/services.testing.ts"
import type { Accounts } from "./accounts.ts"
import { accountService } from "./accountService.ts"

const KNOWN = "13800138000"
const NEW = "13900001111"
const PHONE = { id: "phone-1", label: "测试手机", platform: "android" }
const TABLET = { ...PHONE, id: "tablet-1", label: "测试平板" }

let now: number
let place: ReturnType<typeof openTestPlace>
let accounts: Accounts
let faults: FaultSwitches<ServiceFaults>
let origin: string

beforeEach(async () => {
  now = Date.parse("2026-03-02T09:00:00Z")
  place = openTestPlace(() => now)
  accounts = place.accounts
  const service = accountService(accounts)
  faults = service.faults
  origin = await serveTogether(place, [service])
})
afterEach(() => place.stop())

const answerOf = async (response: Response) => {
  const text = await response.text()
  return { status: response.status, ...(text === "" ? {} : JSON.parse(text)) }
}

const post = async (route: string, body: unknown) =>
  answerOf(
    await fetch(origin + route, {
      method: "POST",
      headers: { "content-type": "application/json" },
      body: JSON.stringify(body)
    })
  )

const withToken = async (method: string, route: string, token: string) =>
  answerOf(await fetch(origin + route, { method, headers: { authorization: `Bearer ${token}` } }))

const smsCode = (phone: string) => accounts.smsCodes.messages(now).find((sms) => sms.phone === phone)?.code

const wrong = (code: string | undefined) => String((Number(code) + 1) % 1_000_000).padStart(6, "0")

const ask = (phone: string, inviteCode?: string) => post("/auth/request-code", { phone, inviteCode })

const signIn = async (phone = KNOWN, device = PHONE): Promise<string> => {
  await post("/auth/request-code", { phone })
  return (await post("/auth/verify", { phone, code: smsCode(phone), device })).token
}

describe("signing in by code", () => {
  it("lets a known number in once per code, and names it until it signs out", async () => {
    expect(await post("/auth/request-code", { phone: KNOWN })).toEqual({
      status: 200,
      expiresIn: 300,
      retryAfter: 60
    })
    const code = smsCode(KNOWN)
    const answer = await post("/auth/verify", { phone: KNOWN, code, device: PHONE })
    expect(answer).toMatchObject({ status: 200, tokenKind: "device", user: { phone: KNOWN } })
    expect(await post("/auth/verify", { phone: KNOWN, code, device: PHONE })).toMatchObject({
      error: { code: "code_expired" }
    })

    const { token } = answer
    expect(await withToken("GET", "/v1/profile", token)).toMatchObject({
      entries: [{ category: "preferred_name", content: "沈律师" }]
    })
    expect(await withToken("GET", "/auth/devices", token)).toMatchObject({
      devices: [{ ...PHONE, lastUsedAt: "2026-03-02T09:00:00.000Z" }]
    })
    expect(await withToken("POST", "/auth/logout", token)).toEqual({ status: 204 })
    for (const [method, route] of [
      ["GET", "/v1/profile"],
      ["GET", "/auth/devices"],
      ["POST", "/auth/logout"]
    ] as const) {
      expect(await withToken(method, route, token)).toEqual({ status: 401, error: { code: "token_invalid" } })
    }
  })

  it("voids a code after five wrong tries, and after five minutes", async () => {
    await post("/auth/request-code", { phone: KNOWN })
    const code = smsCode(KNOWN)
    for (let tries = 0; tries < 5; tries++) {
      expect(await post("/auth/verify", { phone: KNOWN, code: wrong(code), device: PHONE })).toMatchObject({
        error: { code: "code_invalid" }
      })
    }
    expect(await post("/auth/verify", { phone: KNOWN, code, device: PHONE })).toMatchObject({
      error: { code: "code_expired" }
    })
    now += 20_000
    expect(await post("/auth/request-code", { phone: KNOWN })).toEqual({
      status: 429,
      error: { code: "rate_limited", retryAfter: 40 }
    })
    now += 40_000
    await post("/auth/request-code", { phone: KNOWN })
    const next = smsCode(KNOWN)
    now += 300_000
    expect(await post("/auth/verify", { phone: KNOWN, code: next, device: PHONE })).toMatchObject({
      error: { code: "code_expired" }
    })
  })

  it("registers a new number only with an invite that still counts", async () => {
    const invite = accounts.invites.open(now)[0]?.code
    expect(await ask(NEW)).toEqual({ status: 403, error: { code: "invite_required" } })
    expect(await ask(NEW, "NOSUCHIN")).toMatchObject({ error: { code: "invite_invalid" } })
    expect(smsCode(NEW)).toBeUndefined()

    for (let guest = 0; guest < 5; guest++) {
      const phone = `1390000222${guest}`
      expect(await ask(phone, invite?.toLowerCase())).toMatchObject({ status: 200 })
      expect(await post("/auth/verify", { phone, code: smsCode(phone), device: PHONE })).toMatchObject({
        user: { phone }
      })
    }
    expect(await ask(NEW, invite)).toMatchObject({ error: { code: "invite_exhausted" } })
    accounts.invites.create(now)
    const later = accounts.invites.open(now)[0]?.code
    now += 31 * 86_400_000
    expect(await ask(NEW, later)).toMatchObject({ error: { code: "invite_expired" } })
  })
})

it("sets a password with a code, ends other sign-ins, and locks the number after five wrong guesses", async () => {
  const before = await signIn(KNOWN, TABLET)
  const login = (password: string) => post("/auth/password", { phone: KNOWN, password, device: PHONE })
  expect(await login("一个很长的密码")).toEqual({ status: 401, error: { code: "credentials_invalid" } })

  await post("/auth/request-code", { phone: KNOWN })
  const reset = (password: string) =>
    post("/auth/reset", { phone: KNOWN, code: smsCode(KNOWN), password, device: PHONE })
  expect(await reset("7 signs")).toMatchObject({ error: { code: "password_invalid" } })
  expect(await reset("correct horse")).toMatchObject({ status: 200, user: { phone: KNOWN } })
  expect(await withToken("GET", "/v1/profile", before)).toMatchObject({ status: 401 })

  expect(await login("correct horse")).toMatchObject({ status: 200 })
  for (let guess = 0; guess < 5; guess++) {
    expect(await login("wrong horse")).toMatchObject({ error: { code: "credentials_invalid" } })
  }
  expect(await login("correct horse")).toEqual({
    status: 429,
    error: { code: "rate_limited", retryAfter: 900 }
  })
})

it("exchanges a code once", async () => {
  const code = accounts.createExchangeCode(accounts.known()[0]?.id ?? "")
  expect(await post("/auth/exchange", { code, device: PHONE })).toMatchObject({ user: { phone: KNOWN } })
  expect(await post("/auth/exchange", { code, device: PHONE })).toMatchObject({
    error: { code: "code_invalid" }
  })
})

it.each([
  ["no mobile number", "/auth/request-code", { phone: "+8613800138000" }, "phone_invalid"],
  [
    "a device without a platform",
    "/auth/verify",
    { phone: KNOWN, code: "1", device: { id: "a" } },
    "device_invalid"
  ],
  ["no object", "/auth/verify", "hello", "request_invalid"]
])("refuses %s", async (_, route, body, code) => {
  expect(await post(route, body)).toEqual({ status: 400, error: { code } })
})

it("keeps no token, code or password that can be read", async () => {
  const token = await signIn()
  await post("/auth/request-code", { phone: KNOWN })
  const password = "correct horse"
  const { token: later } = await post("/auth/reset", {
    phone: KNOWN,
    code: smsCode(KNOWN),
    password,
    device: TABLET
  })
  await post("/auth/request-code", { phone: KNOWN })
  const files = readdirSync(place.data).map((name) => readFileSync(path.join(place.data, name)))
  expect(files.some((file) => file.includes(KNOWN))).toBe(true)
  for (const secret of [token, later, smsCode(KNOWN) ?? "", password]) {
    expect(files.some((file) => file.includes(secret))).toBe(false)
  }
})

describe("what goes wrong on purpose", () => {
  it.each([
    [{ as: "unauthorized" }, 401, { error: { code: "token_invalid" } }],
    [{ as: "blocked" }, 403, { error: { code: "user_blocked" } }],
    [{ as: "busy" }, 429, { error: { code: "rate_limited", retryAfter: 30 } }],
    [{ as: "refuse", message: "account_full" }, 500, { error: { code: "account_full" } }]
  ] as const)("answers as asked, as often as asked: %o", async (fault, status, body) => {
    const token = await signIn()
    faults.set({ calls: [{ ...fault, call: "/v1", times: 1 }] })
    expect(await withToken("GET", "/auth/devices", token)).toMatchObject({ status: 200 })
    expect(await withToken("GET", "/v1/profile", token)).toEqual({ status, ...body })
    expect(await withToken("GET", "/v1/profile", token)).toMatchObject({ status: 200 })
  })

  it("answers with a page, with half a body, late, or not at all, until it is put right", async () => {
    const headers = { authorization: `Bearer ${await signIn()}` }
    const profile = (signal?: AbortSignal) =>
      fetch(`${origin}/v1/profile`, { headers, signal: signal ?? null })

    faults.set({ calls: [{ as: "html" }] })
    const page = await profile()
    expect([page.status, page.headers.get("content-type"), await page.text()]).toEqual([
      500,
      "text/html",
      expect.stringContaining("<h1>")
    ])

    faults.set({ calls: [{ as: "half" }] })
    const half = await profile()
    expect(half.status).toBe(200)
    await expect(half.text()).rejects.toThrow()

    faults.set({ calls: [{ as: "silence" }] })
    await expect(profile(AbortSignal.timeout(150))).rejects.toThrow("timeout")

    faults.set({ calls: [{ as: "slow", delayMs: 120 }] })
    const startedAt = performance.now()
    expect((await profile()).status).toBe(200)
    expect(performance.now() - startedAt).toBeGreaterThan(115)
  })

  it.each([
    ["drop-before", 200],
    ["drop-after", 401]
  ] as const)("breaks off without an answer, and the device is signed out or not: %s", async (as, status) => {
    const token = await signIn()
    faults.set({ calls: [{ as, call: "/auth/logout" }] })
    await expect(withToken("POST", "/auth/logout", token)).rejects.toThrow("fetch failed")
    expect(await withToken("GET", "/v1/profile", token)).toMatchObject({ status })
  })

  it("refuses expired tokens by their name", async () => {
    const token = await signIn()
    accounts.expireTokens()
    expect(await withToken("GET", "/v1/profile", token)).toEqual({
      status: 401,
      error: { code: "token_expired" }
    })
  })
})

it("opens to pages of other origins for the headers the app sends, and for no others", async () => {
  const response = await fetch(`${origin}/auth/verify`, {
    method: "OPTIONS",
    headers: { origin: "http://localhost:8081", "access-control-request-headers": "x-other" }
  })
  expect(response.headers.get("access-control-allow-origin")).toBe("*")
  expect(response.headers.get("access-control-allow-headers")).toBe("authorization,content-type")
  faults.set({ calls: [{ as: "busy" }] })
  expect((await fetch(`${origin}/v1/profile`)).headers.get("access-control-allow-origin")).toBe("*")
})
