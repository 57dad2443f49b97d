import { MAX_ENVELOPE_BYTES } from "@quarnix/contracts/account/mailbox"
import { bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { openQuickEnvelope } from "@quarnix/shared/crypto/quickEnvelope"
import { relayKeyPair } from "@quarnix/shared/crypto/relayKeys"
import { webCipher } from "@quarnix/shared/crypto/webCipher"
import * as Effect from "effect/Effect"
import { expect, it, vi } from "vitest"
import type { QueuedOfflineCommand } from "./queuedCommand"

const computer = relayKeyPair(new Uint8Array(32).fill(7))
const phone = relayKeyPair(new Uint8Array(32).fill(5))
const post = vi.fn()
const getDeviceToken = vi.fn(() => "token")
const pairing = (environmentId: string, did: string) => ({
  environmentId,
  did,
  publicKey: bytesToBase64Url(computer.publicKey)
})

vi.doMock("../mailboxClient", () => ({ makeMailboxClient: () => ({ post }) }))
vi.doMock("../../account/device/deviceId", () => ({ getDeviceId: async () => "phone" }))
vi.doMock("../../account/accountSession", () => ({ getDeviceToken }))
vi.doMock("../../connection/relay/relayKeyPair", () => ({ loadOrCreateRelayKeyPair: async () => phone }))
vi.doMock("../../persistence/connections/relayPairings", () => ({
  listRelayPairingMetadata: () => [pairing("office", "did"), pairing("nameless", " ")],
  loadRelayPairings: Effect.void
}))
const { postOfflineCommand } = await import("./postCommand")

const ID = "0b0c7c5e-6f3c-4c7e-9a51-2f6f2f0f6a01"
const command = (more: Partial<QueuedOfflineCommand> = {}) =>
  ({
    environmentId: "office",
    envelopeId: ID,
    id: "tick",
    op: "workbench.completeTask",
    payload: {},
    ...more
  }) as never
const rejected = (reason: string) => ({
  accepted: [],
  rejected: [
    { id: "other", reason: "invalid" },
    { id: ID, reason }
  ]
})

it("a command is sealed for its computer alone", async () => {
  post.mockResolvedValueOnce({ accepted: [ID], rejected: [] })
  expect(await postOfflineCommand(command())).toBe("posted")
  const [{ body, id, to }] = post.mock.lastCall![0]
  expect([id, to]).toEqual([ID, "cmd:did"])
  const opened = await openQuickEnvelope({ body, cipher: webCipher, recipient: computer, envelopeId: ID, to })
  expect(JSON.parse(opened.plaintext)).toMatchObject({ commandId: "tick", op: "workbench.completeTask" })
  expect(opened.senderPublicKey).toEqual(phone.publicKey)
})

it.each([
  ["away", "does not answer", null],
  ["refused", "will never take it", rejected("too_large")],
  ["later", "is full", rejected("recipient_full")],
  ["later", "says nothing of it", { accepted: [], rejected: [] }]
])("it is %s where the mailbox %s", async (delivery, _, reply) => {
  post.mockResolvedValueOnce(reply)
  expect(await postOfflineCommand(command())).toBe(delivery)
})

it("nothing is posted that no mailbox takes, or for a computer without one", async () => {
  post.mockClear()
  const long = "字".repeat(MAX_ENVELOPE_BYTES / 3)
  expect(await postOfflineCommand(command({ payload: { text: long } }))).toBe("refused")
  for (const environmentId of ["nameless", "unpaired"]) {
    expect(await postOfflineCommand(command({ environmentId }))).toBe("unknown")
  }
  expect(post).not.toHaveBeenCalled()
})

it("nothing is posted in the name of who has signed in while it was sealed", async () => {
  post.mockClear()
  getDeviceToken.mockReturnValueOnce("token").mockReturnValue("of the next")
  expect(await postOfflineCommand(command())).toBe("unknown")
  expect(post).not.toHaveBeenCalled()
})
