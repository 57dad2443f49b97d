import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import { expect, it } from "vitest"
import { DesktopAppActivationRequest, DesktopAppActivationResponse } from "./appActivation.ts"
import { DesktopBackendBootstrap } from "./backendBootstrap.ts"
import {
  DesktopServerExposureStateSchema,
  DesktopSshEnvironmentEnsureResultSchema,
  DesktopWslDistroSchema,
  PersistedSavedEnvironmentRecordSchema
} from "./desktopEnvironments.ts"
import { ContextMenuItemSchema, PickFolderOptionsSchema } from "./desktopShell.ts"
import { DesktopSnapShotEvent, DesktopSnapShotId } from "./desktopSnapShots.ts"
import {
  DesktopPreviewCreateTabInputSchema,
  DesktopPreviewFaviconSchema,
  DesktopPreviewRecordingSaveInputSchema
} from "./previewTabs.ts"

const bootstrap = {
  mode: "desktop",
  noBrowser: true,
  port: 1,
  host: "127.0.0.1",
  desktopBootstrapToken: "x",
  tailscaleServeEnabled: false,
  tailscaleServePort: 443
}
const request = {
  version: 1,
  requestId: "r",
  type: "open-workspace",
  workspaceRoot: " /case ",
  platform: "darwin"
}
const answer = { version: 1, requestId: "r" }
const exposure = {
  mode: "local-only",
  endpointUrl: null,
  advertisedHost: null,
  tailscaleServeEnabled: false,
  tailscaleServePort: 0
}
const saved = {
  environmentId: " e ",
  label: "",
  wsBaseUrl: "",
  httpBaseUrl: "",
  createdAt: "",
  lastConnectedAt: null
}
const menu = (leaf: object) => ({
  id: "1",
  label: "a",
  children: [{ id: "2", label: "b", children: [leaf] }]
})
let endless: object = { id: "x", label: "x" }
for (let depth = 0; depth < 50_000; depth++) endless = menu(endless)

const pngOf = (length: number) => {
  const head = "data:image/PNG;base64,"
  return head + "A".repeat(length - head.length)
}
const favicon = { dataUrl: pngOf(8192), pageUrl: "", capturedAt: 8_640_000_000_000_000 }

it.each([
  ["a server as it is started", DesktopBackendBootstrap, bootstrap, true],
  ["no server listens on port 0", DesktopBackendBootstrap, { ...bootstrap, tailscaleServePort: 0 }, false],
  ["a state may say port 0", DesktopServerExposureStateSchema, exposure, true],
  ["a request to open a folder", DesktopAppActivationRequest, request, true],
  ["a request of a later version", DesktopAppActivationRequest, { ...request, version: 2 }, false],
  [
    "a success without its thread is no failure",
    DesktopAppActivationResponse,
    { ...answer, ok: true, projectId: "p", code: "internal-error", message: "x" },
    false
  ],
  [
    "a failure",
    DesktopAppActivationResponse,
    { ...answer, ok: false, code: "request-timeout", message: "x" },
    true
  ],
  ["a menu in a menu", ContextMenuItemSchema, menu({ id: "3", label: "c" }), true],
  ["a nameless entry deep down", ContextMenuItemSchema, menu({ id: "3" }), false],
  ["a menu without end", ContextMenuItemSchema, endless, false],
  ["a picker that opens anywhere", PickFolderOptionsSchema, { initialPath: null }, true],
  ["an id of 64 digits", DesktopSnapShotId, ` ${"F".repeat(64)} `, true],
  ["an id that is none", DesktopSnapShotId, "g0", false],
  ["a failure of no picture", DesktopSnapShotEvent, { type: "failed" }, true],
  ["a picture that is not named", DesktopSnapShotEvent, { type: "ready" }, false],
  ["a saved computer", PersistedSavedEnvironmentRecordSchema, saved, true],
  [
    "the user gave no password",
    DesktopSshEnvironmentEnsureResultSchema,
    { type: "ssh-password-prompt-cancelled", message: "" },
    true
  ],
  ["a version as text", DesktopWslDistroSchema, { name: "u", isDefault: true, version: "2" }, false],
  ["the largest icon, at the end of time", DesktopPreviewFaviconSchema, favicon, true],
  ["an icon too large", DesktopPreviewFaviconSchema, { ...favicon, dataUrl: pngOf(8193) }, false],
  ["an icon padded too far", DesktopPreviewFaviconSchema, { ...favicon, dataUrl: `${pngOf(99)}===` }, false],
  [
    "after the end of time",
    DesktopPreviewFaviconSchema,
    { ...favicon, capturedAt: 8_640_000_000_000_001 },
    false
  ],
  ["a long tab id", DesktopPreviewCreateTabInputSchema, { tabId: "x".repeat(500), zoomFactor: 0.25 }, true],
  ["a tab id is not trimmed", DesktopPreviewCreateTabInputSchema, { tabId: " x" }, false],
  ["a page zoomed away", DesktopPreviewCreateTabInputSchema, { tabId: "x", zoomFactor: 0 }, false]
] as const)("%s", (_, schema: Schema.ConstraintDecoder<unknown>, value, accepted) => {
  expect(Result.isSuccess(Schema.decodeUnknownResult(schema)(value))).toBe(accepted)
})

it("carries a recording through a channel that takes only text", () => {
  const json = Schema.toCodecJson(DesktopPreviewRecordingSaveInputSchema)
  const recording = { tabId: "x", mimeType: "video/webm", data: new Uint8Array([0, 255, 16]) }
  const text = JSON.stringify(Schema.encodeSync(json)(recording))
  expect(Schema.decodeUnknownSync(json)(JSON.parse(text))).toEqual(recording)
})
