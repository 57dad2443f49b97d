import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { expect, it } from "vitest"
import { QUICK_SYNC_UNPAIRED_COPY } from "../../settings/me/quickSyncTexts"
import { buildToolsSyncSummary } from "./toolsSyncSummary"

const id = (text: string) => EnvironmentId.make(text)
const key = (bytes: number) => bytesToBase64Url(new Uint8Array(bytes))

const summaryOf = (input: Partial<Parameters<typeof buildToolsSyncSummary>[0]>) =>
  buildToolsSyncSummary({
    environments: [],
    pairings: new Map(),
    pendingFor: () => 2,
    ...input
  })

it.each([
  ["a short key", { did: "office", publicKey: key(31) }, false, QUICK_SYNC_UNPAIRED_COPY],
  ["an address with a space", { did: "the office", publicKey: key(32) }, false, QUICK_SYNC_UNPAIRED_COPY],
  ["all it needs", { did: "office", publicKey: key(32) }, true, "休眠中 · 2 条新对话待唤醒落盘"]
])("a computer whose pairing has %s", (_, pairing, paired, subtitle) => {
  const summary = summaryOf({ pairings: new Map([[id("a"), pairing]]) })
  expect(summary.paired).toBe(paired)
  expect(summary.computers).toMatchObject([{ label: "电脑", online: false, subtitle }])
})

it("lists each computer once, those known by their pairing alone last", () => {
  const pairing = (label: string) => ({ label, did: "office", publicKey: key(32) })
  const { computers } = summaryOf({
    environments: [
      { environmentId: id("b"), label: "律所", fullName: "律所", connectionState: "connected" },
      { environmentId: id("c"), label: "档案室", fullName: "档案室", connectionState: "offline" }
    ],
    pairings: new Map([
      [id("a"), pairing("家里.local ")],
      [id("b"), pairing("旧名")]
    ])
  })
  expect(computers.map(({ label, subtitle }) => [label, subtitle])).toEqual([
    ["律所", "在线 · 案卷与对话实时接力"],
    ["档案室", QUICK_SYNC_UNPAIRED_COPY],
    ["家里", "休眠中 · 2 条新对话待唤醒落盘"]
  ])
})
