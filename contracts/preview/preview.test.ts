import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import { describe, expect, it } from "vitest"
import { BrowserProfileId, findBrowserProfile, resolveBrowserProfiles } from "./browserProfiles.ts"
import * as Automation from "./previewAutomation.ts"
import { PreviewAutomationError, PreviewAutomationUnavailableError } from "./previewAutomationErrors.ts"
import { PreviewAutomationHost } from "./previewAutomationHosts.ts"
import { PreviewViewportPresetId, PreviewViewportSetting } from "./previewDisplay.ts"
import {
  DiscoveredLocalServer,
  DiscoveredLocalServerList,
  PreviewEvent,
  PreviewInvalidUrlError,
  PreviewOpenInput
} from "./previewSessions.ts"

/** The value as read, or why it was refused. */
const read = (schema: Schema.ConstraintDecoder<unknown>, value: unknown) =>
  Result.match(Schema.decodeUnknownResult(schema)(value), {
    onSuccess: () => "accepted",
    onFailure: (error) => error.message
  })

const server = { host: "h", port: 65535, url: "u", processName: null, pid: null, terminal: null }
const closed = { threadId: "t", tabId: "a", createdAt: "", serverEpoch: "e", type: "closed" }
const preset = { _tag: "preset", width: 1920, height: 1080, presetId: "desktop-1920x1080" }

describe("the browser beside a thread", () => {
  it.each([
    ["the longest address", PreviewOpenInput, { threadId: "t", url: ` ${"x".repeat(2048)} ` }, true],
    ["an address too long", PreviewOpenInput, { threadId: "t", url: "x".repeat(2049) }, false],
    ["the largest area", PreviewViewportSetting, { _tag: "freeform", width: 3840, height: 2160 }, true],
    ["a size kept from earlier", PreviewViewportSetting, preset, true],
    ["that size is no longer offered", PreviewViewportPresetId, preset.presetId, false],
    ["the first change", PreviewEvent, { ...closed, revision: 1 }, true],
    ["no change", PreviewEvent, { ...closed, revision: 0 }, false],
    ["a server whose process is unknown", DiscoveredLocalServer, server, true],
    ["port 0", DiscoveredLocalServer, { ...server, port: 0 }, false],
    [
      "probing is said or left out",
      DiscoveredLocalServerList,
      { servers: [], scannedAt: "", configuredUrlProbing: false },
      false
    ],
    ["a profile's id", BrowserProfileId, " work ", true],
    ["a line break in a profile's id", BrowserProfileId, "a\nb", false],
    [
      "an operation that no host knows",
      PreviewAutomationHost,
      { clientId: "c", environmentId: "e", supportedOperations: ["status", "fly"] },
      false
    ]
  ] as const)("%s", (_, schema: Schema.ConstraintDecoder<unknown>, value, accepted) => {
    expect(read(schema, value) === "accepted").toBe(accepted)
  })

  it("says what was wrong with an area or an address, and not what the address was", () => {
    const size = { _tag: "freeform", width: 3840, height: 2161 }
    expect(read(PreviewViewportSetting, size)).toContain("Viewport area must not exceed 8294400 pixels.")
    const cause = "x"
    const parse = new PreviewInvalidUrlError({ inputLength: 7, reason: "parse", cause })
    expect(parse.message).toBe("Invalid preview URL (parse; input length 7).")
    const protocol = new PreviewInvalidUrlError({
      inputLength: 7,
      reason: "unsupported-protocol",
      protocol: "ftp:",
      cause
    })
    expect(protocol.message).toBe("Invalid preview URL (unsupported-protocol: ftp:; input length 7).")
  })

  it("offers the built-in profiles first, and each id once", () => {
    const saved = [
      { id: "incognito", name: "Mine", kind: "persistent" },
      { id: "work", name: "Work", kind: "incognito" },
      { id: "work", name: "Other", kind: "persistent" }
    ] as const
    const profiles = resolveBrowserProfiles(saved)
    expect(profiles.map(({ id, name, kind }) => `${id} ${name} ${kind}`)).toEqual([
      "default Default persistent",
      "incognito Incognito incognito",
      "work Work persistent"
    ])
    expect(findBrowserProfile(profiles, undefined)).toBeUndefined()
  })
})

const { PreviewAutomationClickInput: Click, PreviewAutomationResizeInput: Resize } = Automation
const { PreviewAutomationNavigateInput: Navigate, PreviewAutomationOpenInput: Open } = Automation
const { PreviewAutomationScrollInput: Scroll, PreviewAutomationWaitForInput: WaitFor } = Automation

describe("what an agent asks of the browser", () => {
  it.each([
    [Click, { selector: "a" }, "accepted"],
    [Click, { x: 1, y: 0 }, "accepted"],
    [Click, { locator: "a", x: 1 }, "Coordinates require both x and y."],
    [Click, { locator: "a", x: 1, y: 2 }, "Provide exactly one click target."],
    [Click, {}, "Provide exactly one click target."],
    [Click, { selector: "a", timeoutMs: 60001 }, "60000"],
    [Resize, { mode: "fill" }, "accepted"],
    [Resize, { mode: "fill", width: 800 }, "Custom dimensions require both width and height."],
    [Resize, { mode: "fill", orientation: "landscape" }, "Fill mode does not accept"],
    [Resize, { mode: "freeform", width: 3840, height: 2160 }, "accepted"],
    [Resize, { mode: "freeform", width: 3840, height: 2400 }, "must not exceed 8294400 pixels."],
    [Resize, { mode: "preset", preset: "pixel-7", orientation: "landscape" }, "accepted"],
    [Resize, { mode: "preset" }, "Preset mode requires a preset"],
    [Navigate, { url: "localhost:5173" }, "accepted"],
    [Navigate, { url: " localhost:5173" }, "whitespace"],
    [Navigate, { target: { kind: "environment-port", port: 5173 } }, "accepted"],
    [Navigate, {}, "Provide exactly one of url or target."],
    [Open, { tabId: "a", reuseExistingTab: true }, "accepted"],
    [Open, { tabId: "a", reuseExistingTab: false }, "tabId cannot be combined"],
    [Scroll, { deltaX: 0 }, "accepted"],
    [Scroll, { selector: "a" }, "Provide deltaX or deltaY."],
    [WaitFor, { urlIncludes: "a" }, "accepted"],
    [WaitFor, { selector: "a", locator: "b", text: "c" }, "Provide at most one of selector or locator."],
    [WaitFor, { timeoutMs: 1 }, "Provide at least one wait condition."]
  ] as const)("%#: %j", (schema: Schema.ConstraintDecoder<unknown>, input, outcome) => {
    expect(read(schema, input)).toContain(outcome)
  })

  it("publishes a text for every parameter of every tool", () => {
    const silent = Object.entries(Automation).flatMap(([name, schema]) => {
      if (!name.endsWith("Input") || !Schema.isSchema(schema)) return []
      const { properties } = Schema.toJsonSchemaDocument(schema).schema
      return Object.entries(properties as Record<string, { description?: string }>)
        .filter(([, { description }]) => !description)
        .map(([property]) => `${name}.${property}`)
    })
    expect(silent).toEqual([])
  })
})

const call = {
  operation: "click",
  environmentId: "e",
  threadId: "t",
  providerSessionId: "s",
  providerInstanceId: "codex",
  clientId: "c",
  connectionId: "n",
  requestId: "r",
  timeoutMs: 15000
}
const remote = { remoteTag: "X", remoteMessageLength: 0, cause: null }

it.each([
  ["TabNotFound", { tabId: "tab-2" }, "Preview tab tab-2 was not found for click."],
  ["TabNotFound", {}, "No active preview tab was found for click."],
  [
    "InvalidSelector",
    { selectorKind: "locator", selectorLength: 12 },
    "Preview automation click received an invalid locator (12 characters)."
  ],
  ["InvalidSelector", { selectorKind: "locator" }, "Preview automation click received an invalid selector."],
  [
    "TargetNotEditable",
    { selectorKind: "focused-element", selectorLength: 9 },
    "Preview automation click requires an editable focused element."
  ],
  [
    "TargetNotEditable",
    { selectorKind: "selector", selectorLength: 9 },
    "Preview automation click requires an editable selector (9 characters)."
  ],
  ["TargetNotEditable", {}, "Preview automation click requires an editable target."],
  [
    "ResultTooLarge",
    { maximumBytes: 500 },
    "Preview automation click produced a result larger than 500 bytes."
  ],
  ["Timeout", {}, "Preview automation click timed out after 15000ms."]
])("explains %s %j", (name, fields, message) => {
  const wire = { _tag: `PreviewAutomation${name}Error`, ...call, ...remote, ...fields }
  expect(Schema.decodeUnknownSync(PreviewAutomationError)(wire).message).toBe(message)
})

it("takes no other capability for that of the preview", () => {
  const wire = { _tag: "PreviewAutomationUnavailableError", capability: "device", ...call }
  expect(read(PreviewAutomationUnavailableError, wire)).not.toBe("accepted")
})
