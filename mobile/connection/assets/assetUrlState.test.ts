import { relayOnlyOriginOf } from "@quarnix/client-runtime/relay/relayPairing"
import type { AssetCreateUrlResult } from "@quarnix/contracts/workspace/assets"
import * as Cause from "effect/Cause"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { expect, it } from "vitest"
import { deriveAssetUrlState } from "./assetUrlState"

const baseUrl = "http://192.168.1.5:3773"
const RELAYED = relayOnlyOriginOf(new Uint8Array(16))
const found = (relativeUrl: string) => AsyncResult.success({ relativeUrl, expiresAt: 0 })
const refused = AsyncResult.failure<AssetCreateUrlResult, string>(Cause.fail("not found"))
const unasked = AsyncResult.initial<never, never>()

it.each([
  ["served", { phase: "connected", baseUrl, asked: found("/assets/a?b") }, `${baseUrl}/assets/a?b`],
  ["served elsewhere", { phase: "connected", baseUrl, asked: found("//evil.cn/a") }, "failed"],
  ["refused", { phase: "connected", baseUrl, asked: refused }, "failed"],
  ["refused while connecting", { phase: "connecting", baseUrl, asked: refused }, "Loading"],
  ["not known yet", { phase: "connected", baseUrl, asked: unasked }, "Loading"],
  ["of a computer not found yet", { phase: "connected", baseUrl: null, asked: found("/a") }, "Loading"],
  ["behind a relay", { phase: "connected", baseUrl: RELAYED, asked: refused }, "relay-only"],
  [
    "known, of a computer that is away",
    { phase: "reconnecting", baseUrl, asked: found("/a") },
    "disconnected"
  ]
] as const)("a file that is %s", (_, answer, expected) => {
  const state = deriveAssetUrlState(answer)
  expect(state._tag === "Success" ? state.url : state._tag === "Failure" ? state.reason : state._tag).toBe(
    expected
  )
})
