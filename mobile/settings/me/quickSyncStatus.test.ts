import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { expect, it } from "vitest"
import { type QuickChatDelivery, quickSyncStatus } from "./quickSyncStatus"

const NOW = Date.parse("2026-03-10T09:00:00Z")
const paired = {
  environmentId: EnvironmentId.make("office"),
  backendOrigin: "https://office.test",
  relayUrl: "wss://relay.test",
  publicKey: bytesToBase64Url(new Uint8Array(32)),
  did: "did:office"
}
const waitsSince = (
  oldestPendingAt: string | null,
  pendingCount = 2,
  abandonedCount = 0
): QuickChatDelivery => ({ abandonedCount, oldestPendingAt, pendingCount, unsentCount: 0, postedCount: 1 })

it.each([
  [
    "a day to the second is not late",
    paired,
    waitsSince("2026-03-09T09:00:00Z"),
    { kind: "pending", count: 2 }
  ],
  ["more than a day is", paired, waitsSince("2026-03-09T08:59:59Z"), { kind: "overdue" }],
  [
    "what is lost comes first",
    paired,
    waitsSince("2026-03-01T00:00:00Z", 2, 1),
    { kind: "abandoned", count: 1 }
  ],
  ["it is awake, and comes for what was posted", paired, waitsSince(null, 0), { kind: "synced" }],
  ["no pairing", undefined, waitsSince(null, 0), { kind: "unpaired" }],
  ["half a key", { ...paired, publicKey: "AAAA" }, waitsSince(null, 0), { kind: "unpaired" }],
  ["no address", { ...paired, did: "a b" }, waitsSince(null, 0), { kind: "unpaired" }]
])("%s", async (_, pairing, delivery, status) => {
  expect(await quickSyncStatus(pairing, async () => delivery, { isAsleep: false, now: () => NOW })).toEqual(
    status
  )
})

it("does not call a computer synchronised that sleeps beside a full mailbox", async () => {
  const status = await quickSyncStatus(paired, async () => waitsSince(null, 0), { isAsleep: true })
  expect(status).toEqual({ kind: "posted", count: 1 })
})

it.each([true, false])("calls nothing posted that no mailbox has taken; asleep: %s", async (isAsleep) => {
  const refused = async () => ({ ...waitsSince(null, 0), unsentCount: 2 })
  expect(await quickSyncStatus(paired, refused, { isAsleep })).toEqual({ kind: "pending", count: 2 })
})
