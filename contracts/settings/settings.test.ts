import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import { describe, expect, it } from "vitest"
import { ProviderDriverKind } from "../providers/providerInstances.ts"
import { ClientSettingsSchema } from "./clientSettings.ts"
import {
  DEFAULT_CLIENT_SETTINGS,
  DEFAULT_SERVER_SETTINGS,
  DEFAULT_UNIFIED_SETTINGS
} from "./defaultSettings.ts"
import {
  KeybindingCommand,
  KeybindingsConfig,
  KeybindingsConfigError,
  KeybindingValue,
  ResolvedKeybindingsConfig
} from "./keybindings.ts"
import {
  AntigravitySettings,
  ClaudeSettings,
  CodexSettings,
  resolveProviderInstanceEnabled
} from "./providerInstanceSettings.ts"
import { ServerSettings } from "./serverSettings.ts"
import { ClientSettingsPatch, ServerSettingsError, ServerSettingsPatch } from "./settingsPatches.ts"

const decoded = (schema: Schema.ConstraintDecoder<unknown>, value: unknown) =>
  Result.getOrElse(Schema.decodeUnknownResult(schema)(value), (error) => error.message)

const FAILS = expect.any(String)

const noModifiers = { metaKey: false, ctrlKey: false, shiftKey: false, altKey: false, modKey: false }

const rule = (command: string) => ({ command, shortcut: { ...noModifiers, key: "k" } })

const deepCondition = () => {
  let node: object = { type: "identifier", name: "x" }
  for (let depth = 0; depth < 100_000; depth++) node = { type: "not", node }
  return node
}

describe("settings documents", () => {
  it("take every default, and write it", () => {
    expect(Object.keys(Schema.encodeSync(ClientSettingsSchema)(DEFAULT_CLIENT_SETTINGS))).toHaveLength(55)
    expect(Schema.encodeSync(ServerSettings)(DEFAULT_SERVER_SETTINGS)).toMatchObject({
      automaticGitFetchInterval: 30_000,
      providerHealthRefreshInterval: 300_000,
      backgroundActivity: { schemaVersion: 1, profile: "balanced", overrides: {} },
      sidebarAutoSettleAfterDays: 3
    })
    expect(Object.keys(DEFAULT_UNIFIED_SETTINGS)).toHaveLength(
      Object.keys(DEFAULT_CLIENT_SETTINGS).length + Object.keys(DEFAULT_SERVER_SETTINGS).length
    )
  })

  it.each([
    ["an older yes to confirming", { confirmQuit: true }, { confirmQuit: "hold" }],
    ["an older no", { confirmQuit: false }, { confirmQuit: "direct" }],
    [
      "a chord, which has no kind",
      { snapShotShortcut: { ...noModifiers, key: "s", altKey: true, kind: "chord" } },
      { snapShotShortcut: { ...noModifiers, key: "s", altKey: true } }
    ]
  ])("of a client: %s", (_, stored, expected) => {
    const settings = Schema.decodeUnknownSync(ClientSettingsSchema)(stored)
    expect(Schema.encodeSync(ClientSettingsSchema)(settings)).toMatchObject(expected)
  })

  it.each([
    { glassOpacity: 80.5 },
    { glassOpacity: 39 },
    { browserRecordingFrameRate: 45 },
    { confirmQuit: "never" },
    { fontSizeCode: null }
  ])("of a client refuse %j", (stored) => {
    expect(decoded(ClientSettingsSchema, stored)).toEqual(FAILS)
  })

  it("tell why a chord is refused", () => {
    expect(decoded(ClientSettingsSchema, { snapShotShortcut: { ...noModifiers, key: "s" } })).toContain(
      "Snapshot shortcut requires a modifier."
    )
  })

  it.each([
    ["a machine of the future", { environmentIcon: "hologram" }, { environmentIcon: null }],
    ["null is a choice", { sidebarAutoSettleAfterDays: null }, { sidebarAutoSettleAfterDays: null }],
    [
      "one driver",
      { providers: { cursor: { enabled: true } } },
      { providers: { cursor: { enabled: true, binaryPath: "cursor-agent" }, codex: { enabled: true } } }
    ],
    [
      "a key that only a newer server knows",
      { holograms: true, backgroundActivity: { profile: "custom" } },
      { backgroundActivity: { profile: "custom" } }
    ]
  ])("of a server: %s", (_, stored, expected) => {
    expect(decoded(ServerSettings, stored)).toMatchObject(expected)
  })

  it.each([
    { sidebarAutoSettleAfterDays: 91 },
    { backgroundActivity: { schemaVersion: 2 } },
    { usageLimitSources: { a: { kind: "cliproxy" } } },
    { usagePriceOverrides: { m: { inputCostPerMillionTokens: 1, outputCostPerMillionTokens: -1 } } },
    { deviceHosts: [{ id: "local", label: "L", target: "h" }] }
  ])("of a server refuse %j", (stored) => {
    expect(decoded(ServerSettings, stored)).toEqual(FAILS)
  })
})

describe("patches", () => {
  it.each([
    ["carry no default", ServerSettingsPatch, {}, {}],
    [
      "carry none inside either",
      ServerSettingsPatch,
      { providers: { codex: {} } },
      { providers: { codex: {} } }
    ],
    ["leave the theme alone", ServerSettingsPatch, { defaultTheme: "night" }, {}],
    [
      "remove by null",
      ServerSettingsPatch,
      { usageLimitSources: { a: null } },
      { usageLimitSources: { a: null } }
    ],
    [
      "carry an empty path",
      ServerSettingsPatch,
      { providers: { codex: { binaryPath: " " } } },
      { providers: { codex: { binaryPath: "" } } }
    ],
    ["know their machines", ServerSettingsPatch, { environmentIcon: "hologram" }, FAILS],
    ["know no older form", ClientSettingsPatch, { confirmQuit: false }, FAILS],
    ["of a client carry no default", ClientSettingsPatch, {}, {}],
    [
      "carry whole lists of models",
      ClientSettingsPatch,
      {
        providerModelPreferences: { codex: { modelOrder: ["m"] } },
        dismissedProviderUpdateNotificationKeys: ["k"]
      },
      { providerModelPreferences: { codex: { modelOrder: ["m"], hiddenModels: [] } } }
    ]
  ])("%s", (_, schema, value, expected) => {
    expect(decoded(schema, value)).toEqual(expected)
  })

  it.each([
    [{}, "Server settings write-secret failed at /s."],
    [{ providerInstanceId: "p" }, "Server settings write-secret failed for provider p at /s."],
    [
      { providerInstanceId: "p", environmentVariable: "V" },
      "Server settings write-secret failed for provider p and environment variable V at /s."
    ]
  ])("say what failed: %j", (about, message) => {
    const error = new ServerSettingsError({
      settingsPath: "/s",
      operation: "write-secret",
      cause: 1,
      ...about
    })
    expect(error.message).toBe(message)
    expect(Schema.encodeSync(ServerSettingsError)(error)).not.toHaveProperty("message")
  })
})

describe("the settings of a driver", () => {
  it.each([
    ["an empty path is the command", CodexSettings, { binaryPath: "  " }, { binaryPath: "codex" }],
    ["or is chosen by the program", AntigravitySettings, { binaryPath: "  " }, { binaryPath: "" }],
    ["arguments keep their white space", ClaudeSettings, { launchArgs: " -x " }, { launchArgs: " -x " }],
    [
      "a window is trimmed",
      ClaudeSettings,
      { autoCompactWindow: " 100000 " },
      { autoCompactWindow: "100000" }
    ]
  ])("%s", (_, schema, value, expected) => {
    expect(decoded(schema, value)).toMatchObject(expected)
  })

  it.each(["99999", "0100000", "100,000", "1000001"])("refuse to compact after %s", (autoCompactWindow) => {
    expect(decoded(ClaudeSettings, { autoCompactWindow })).toEqual(FAILS)
  })

  it("describe their form, also in a JSON schema", () => {
    const { schema } = Schema.toJsonSchemaDocument(CodexSettings)
    expect(schema).toMatchObject({ properties: { homePath: { title: "CODEX_HOME path" } } })
    expect(Schema.resolveAnnotationsKey(CodexSettings.fields.homePath)).toMatchObject({
      providerSettingsForm: { placeholder: "~/.codex", clearWhenEmpty: "omit" }
    })
  })

  it.each([
    ["codex", {}, true],
    ["cursor", {}, false],
    ["cursor", { enabled: true }, true],
    ["codex", { enabled: true, config: { enabled: false } }, false],
    ["grok", { config: { enabled: "yes" } }, false],
    ["codex", { config: [] }, true],
    ["constructor", {}, true]
  ])("%s with %j is on: %s", (driver, instance, expected) => {
    expect(resolveProviderInstanceEnabled({ driver: ProviderDriverKind.make(driver), ...instance })).toBe(
      expected
    )
  })
})

describe("keybindings", () => {
  it.each([
    ["script.build-2.run", true],
    ["script.2-b.run", true],
    ["script.Build.run", false],
    ["script.-b.run", false],
    ["script..run", false],
    ["script.a.b.run", false],
    [`script.${"a".repeat(25)}.run`, false],
    ["thread.jump.9", true],
    ["thread.jump.10", false],
    ["modelPicker.jump.0", false]
  ])("the command %s exists: %s", (command, exists) => {
    expect(Schema.is(KeybindingCommand)(command)).toBe(exists)
  })

  it("drop what only a newer peer can read, and a condition without end", () => {
    const rules = [
      rule("hologram.toggle"),
      { ...rule("chat.new"), whenAst: deepCondition() },
      rule("diff.toggle")
    ]
    expect(decoded(ResolvedKeybindingsConfig, rules)).toEqual([rule("diff.toggle")])
  })

  it("count what is left against the limit", () => {
    const many = Array.from({ length: 256 }, () => rule("chat.new"))
    expect(decoded(ResolvedKeybindingsConfig, [rule("hologram.toggle"), ...many])).toHaveLength(256)
    expect(decoded(ResolvedKeybindingsConfig, [rule("diff.toggle"), ...many])).toEqual(FAILS)
  })

  it("read their file whole or not at all, lengths after trimming", () => {
    expect(decoded(KeybindingValue, ` ${"k".repeat(64)} `)).toHaveLength(64)
    expect(decoded(KeybindingsConfig, [{ key: "k", command: "chat.new", when: " " }])).toEqual(FAILS)
  })

  it("fail under a tag of their own", () => {
    const error = new KeybindingsConfigError({ configPath: "/k", detail: "bad" })
    expect(error.message).toBe("Unable to parse keybindings config at /k: bad")
    expect(Schema.encodeSync(KeybindingsConfigError)(error)).toEqual({
      _tag: "KeybindingsConfigParseError",
      configPath: "/k",
      detail: "bad"
    })
  })
})
