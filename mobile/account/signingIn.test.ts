import type { AccountTokenResponse } from "@quarnix/contracts/account/accountService"
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest"
import { restarts } from "../platform/device/restart.testing"
import { secureStorage } from "../platform/storage/secrets/secureStorage"
import { startStorage } from "../platform/storage/startStorage"
import { notifyAccountAuthFailure } from "./accountClient"
import { accountSession, getDeviceToken, subscribeAccountSession } from "./accountSession"
import { loadAccountSession, signIn, signOutLocally } from "./signingIn"
import { signOut } from "./signOut"

const KEY = "veskora.account.session.v1"

const answer = (token: string, userId = "lawyer"): AccountTokenResponse => ({
  token,
  tokenKind: "device",
  expiresAt: "2020-01-01T00:00:00.000Z",
  user: { id: userId, phone: "13800138000" }
})

/** What the next start of the app would show. */
const afterRestart = async () => {
  await loadAccountSession()
  return accountSession()
}

beforeEach(async () => {
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("offline")))
  vi.spyOn(console, "warn").mockReturnValue()
  await signOutLocally()
})
afterEach(() => void vi.restoreAllMocks())

describe("the session at the start", () => {
  it("is the one that was signed in last, whatever its date", async () => {
    await signIn(answer("first"))
    await signIn(answer("second"))
    expect(await afterRestart()).toEqual({ phase: "signedIn", ...answer("second") })
  })

  it.each([
    ["nothing", null],
    ["no JSON", "{"],
    ["an empty token", JSON.stringify(answer(""))],
    ["an unknown kind of token", JSON.stringify({ ...answer("t"), tokenKind: "session" })],
    ["a user without a number", JSON.stringify({ ...answer("t"), user: { id: "u" } })]
  ])("is none after %s", async (_, stored) => {
    if (stored !== null) await secureStorage.setItem(KEY, stored)
    expect(await afterRestart()).toEqual({ phase: "signedOut", reason: "请先登录梧岚。" })
  })

  it("can be read again when storage was out of reach", async () => {
    await signIn(answer("kept"))
    vi.spyOn(secureStorage, "getItem").mockRejectedValueOnce(new Error("locked"))
    expect(await afterRestart()).toEqual({ phase: "signedOut", reason: "无法读取登录状态，请重试。" })
    expect(await afterRestart()).toMatchObject({ phase: "signedIn", token: "kept" })
  })
})

it("signing in fails, and changes nothing, when the session cannot be stored", async () => {
  vi.spyOn(secureStorage, "setItem").mockRejectedValueOnce(new Error("full"))
  await expect(signIn(answer("lost"))).rejects.toThrow()
  expect(getDeviceToken()).toBeNull()
})

describe("a refused token", () => {
  it("signs out for good, and says why", async () => {
    await signIn(answer("refused"))
    notifyAccountAuthFailure("登录已过期，请重新登录。", "refused")
    await vi.waitFor(() =>
      expect(accountSession()).toEqual({
        phase: "signedOut",
        reason: "登录已过期，请重新登录。",
        hasExpired: true
      })
    )
    expect(await afterRestart()).toMatchObject({ phase: "signedOut" })
  })

  it("leaves a newer session alone, even one that is just being stored", async () => {
    await signIn(answer("old"))
    const signingIn = signIn(answer("new"))
    notifyAccountAuthFailure("登录已过期，请重新登录。", "old")
    await signingIn
    expect(await afterRestart()).toMatchObject({ phase: "signedIn", token: "new" })
  })
})

describe("signing out", () => {
  it("empties a session that cannot be deleted", async () => {
    await signIn(answer("stubborn"))
    vi.spyOn(secureStorage, "removeItem").mockRejectedValueOnce(new Error("locked"))
    expect(await signOutLocally("已退出登录。")).toBe(true)
    expect(accountSession()).toEqual({ phase: "signedOut", reason: "已退出登录。" })
    expect(await afterRestart()).toMatchObject({ phase: "signedOut" })
  })

  it("leaves no picture of the cases, wherever the app is ended", async () => {
    await signIn(answer("ended"))
    startStorage.write("cases")
    const pictures: Array<string | null> = []
    vi.spyOn(secureStorage, "removeItem").mockImplementationOnce(async () => {
      pictures.push(startStorage.read())
      // The screens are still open, and store their picture again.
      startStorage.write("cases")
    })
    await signOutLocally()
    expect([...pictures, startStorage.read()]).toEqual([null, null])
  })

  it("does not claim what did not happen", async () => {
    await signIn(answer("stuck"))
    vi.spyOn(secureStorage, "removeItem").mockRejectedValueOnce(new Error("locked"))
    vi.spyOn(secureStorage, "setItem").mockRejectedValueOnce(new Error("locked"))
    expect(await signOutLocally("已退出登录。")).toBe(false)
    expect(getDeviceToken()).toBe("stuck")
  })
})

it("signing out twice, while the service is slow, does not end the sign-in that follows", async () => {
  const answers: Array<() => void> = []
  vi.stubGlobal(
    "fetch",
    (url: URL) =>
      new Promise((resolve) => {
        if (String(url).endsWith("/auth/logout")) answers.push(() => resolve(new Response()))
      })
  )
  await signIn(answer("old"))
  const [first, second] = [signOut(), signOut()]
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  const [answerFirst, answerSecond] = answers
  answerFirst!()
  await first
  expect(accountSession()).toEqual({ phase: "signedOut", reason: "已退出登录。" })
  await signIn(answer("new"))
  answerSecond!()
  await second
  expect(getDeviceToken()).toBe("new")
})

it("waits for every listener, of which one may fail and another may sign out", async () => {
  const seen: Array<string | null> = []
  const ends = [
    subscribeAccountSession(() => {
      throw new Error("broken")
    }),
    subscribeAccountSession(async () => {
      if (getDeviceToken() !== null) await signOutLocally("当前账号不可用")
    }),
    subscribeAccountSession(() => seen.push(getDeviceToken()))
  ]
  await signIn(answer("brief"))
  for (const end of ends) end()
  expect(seen).toEqual(["brief", null])
  expect(accountSession()).toEqual({ phase: "signedOut", reason: "当前账号不可用" })
})

it("another lawyer on the same phone gets a new start, with nothing of the first one in memory", async () => {
  await signIn(answer("morning"))
  await signOutLocally()
  await signIn(answer("noon"))
  expect(restarts).toBe(0)
  await signOutLocally()
  await signIn(answer("evening", "colleague")).catch(() => undefined)
  expect(restarts).toBe(1)
  expect(getDeviceToken()).toBeNull()
  expect(await afterRestart()).toMatchObject({ phase: "signedIn", token: "evening" })
})
