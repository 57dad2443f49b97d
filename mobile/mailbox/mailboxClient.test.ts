import { MAX_ENVELOPES_PER_POST } from "@quarnix/contracts/account/mailbox"
import { beforeEach, expect, it, vi } from "vitest"

const notifyAccountAuthFailure = vi.fn()
vi.doMock("../account/accountClient", () => ({
  ACCOUNT_SERVICE_ORIGIN: "https://service.test",
  notifyAccountAuthFailure
}))
vi.doMock("../account/accountSession", () => ({ getDeviceToken: () => "token" }))
vi.doMock("../account/device/deviceId", () => ({ getDeviceId: async () => "phone" }))
const { makeMailboxClient } = await import("./mailboxClient")

const [FIRST, SECOND] = [
  "0b0c7c5e-6f3c-4c7e-9a51-2f6f2f0f6a01",
  "0b0c7c5e-6f3c-4c7e-9a51-2f6f2f0f6a02"
] as const
const envelope = (id: string = FIRST) => ({ id, to: "cmd:office", body: "AAAA" })

const service = vi.fn<typeof fetch>()
vi.stubGlobal("fetch", service)
const answers = (body: unknown, status = 200) =>
  service.mockResolvedValueOnce(Response.json(body, { status }))

const warn = vi.fn()
const mailbox = makeMailboxClient({ logPrefix: "[test] ", warn })

beforeEach(() => void vi.clearAllMocks())

it.each([
  ["is too busy", 429, "metering_concurrency_limit", "metering_concurrency_limit"],
  ["is not there", 404, "whatever", "temporarily_unavailable"],
  ["fails", 503, "whatever", "temporarily_unavailable"],
  ["refuses for a reason of its own", 418, "whatever", "http_418"],
  ["no longer takes the sign-in", 401, "token_expired", "token_expired"]
])("a service that %s gives no answer, and says so once", async (_, status, code, failure) => {
  for (let asked = 0; asked < 2; asked++) {
    answers({ error: { code } }, status)
    expect(await mailbox.ack([FIRST])).toBeNull()
    expect(mailbox.lastFailureCode()).toBe(failure)
  }
  expect(warn).toHaveBeenCalledOnce()
  expect(notifyAccountAuthFailure).toHaveBeenCalledTimes(status === 401 ? 2 : 0)
  answers({ deleted: 1 })
  expect([await mailbox.ack([FIRST]), mailbox.lastFailureCode()]).toEqual([1, null])
})

it("nothing is sent that no mailbox takes", async () => {
  const most = Array.from({ length: MAX_ENVELOPES_PER_POST }, () => envelope())
  const wrong = [
    [],
    [...most, envelope()],
    [envelope(), envelope("1")],
    [envelope(), { ...envelope(), to: "a b" }]
  ]
  for (const envelopes of wrong) await expect(mailbox.post(envelopes)).rejects.toThrow("Mailbox")
  for (const ids of [[], [FIRST, "1"], [FIRST, FIRST]])
    await expect(mailbox.ack(ids)).rejects.toThrow("Mailbox")
  for (const limit of [0, 1.5, 1000]) await expect(mailbox.fetch(limit)).rejects.toThrow("Mailbox")
  expect(service).not.toHaveBeenCalled()
})

it("an answer about other envelopes than those that were posted is none", async () => {
  answers({ accepted: [FIRST], rejected: [{ id: SECOND, reason: "mailbox_full" }] })
  expect(await mailbox.post([envelope(), envelope(SECOND)])).toMatchObject({ accepted: [FIRST] })
  for (const accepted of [[SECOND], [FIRST, FIRST]]) {
    answers({ accepted, rejected: [] })
    await expect(mailbox.post([envelope()])).rejects.toThrow("invalid_response")
  }
})
