import * as Option from "effect/Option"
import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import { describe, expect, it } from "vitest"
import { DesktopHostTelemetrySnapshot, DesktopTelemetryControlMessage } from "./desktopHostTelemetry.ts"
import {
  EnvironmentTheme,
  EnvironmentThemeColor,
  environmentThemeFileHasColors,
  EnvironmentThemeId
} from "./environmentThemes.ts"
import { ServerSignalProcessInput } from "./processDiagnostics.ts"
import { isProviderAvailable } from "./providerStatus.ts"
import { ResourceMonitorCommand, ResourceMonitorEvent } from "./resourceMonitor.ts"
import { HostResourcesSnapshot } from "./resourceTelemetry.ts"
import { resolveEnvironmentMachineKind, ServerConfig, ServerConfigStreamEvent } from "./serverConfig.ts"
import { ServerSelfUpdateError, ServerSelfUpdateResult } from "./updates.ts"
import { UsageBucket, UsageDay, UsageReadError } from "./usageSummary.ts"

const decoded = (schema: Schema.ConstraintDecoder<unknown>, value: unknown) =>
  Result.getOrElse(Schema.decodeUnknownResult(schema)(value), (error) => error._tag)

const provider = {
  instanceId: "codex",
  driver: "codex",
  enabled: true,
  installed: true,
  version: null,
  status: "ready",
  auth: { status: "authenticated" },
  checkedAt: "2026-01-01T00:00:00Z",
  models: [{ slug: "m", name: "M", isCustom: false, capabilities: null }]
}

/** The configuration as an old server sent it, without any optional field. */
const olderConfig = {
  environment: {
    environmentId: "env",
    label: "办公室",
    platform: { os: "windows", arch: "x64" },
    serverVersion: "1.0.0",
    capabilities: {}
  },
  auth: {
    policy: "remote-reachable",
    bootstrapMethods: ["one-time-token"],
    sessionMethods: ["bearer-access-token"],
    sessionCookieName: "session"
  },
  cwd: "/cases",
  keybindingsConfigPath: "/k.json",
  keybindings: [],
  issues: [],
  providers: [provider],
  availableEditors: ["zed"],
  observability: {
    logsDirectoryPath: "/logs",
    localTracingEnabled: false,
    otlpTracesEnabled: false,
    otlpMetricsEnabled: false
  },
  settings: {}
}
const readConfig = Schema.decodeUnknownSync(ServerConfig)

describe("a computer's configuration", () => {
  it("of an older server is whole", () => {
    expect(readConfig(olderConfig)).toMatchObject({
      providers: [{ ...provider, slashCommands: [], skills: [] }],
      settings: { enableAgentBrowserAccess: true, providers: { codex: { enabled: true } } }
    })
  })

  it("of a newer server loses only what this program cannot read", () => {
    const config = readConfig({
      ...olderConfig,
      holograms: [1],
      issues: [
        { kind: "holograms.dim", message: "!" },
        { kind: "keybindings.malformed-config", message: "?" }
      ],
      providers: [{ ...provider, models: [{ slug: "" }] }, { ...provider, status: "dreaming" }, provider],
      availableEditors: ["holo-edit", "zed"],
      remoteOpenTargets: [{ kind: "holo", host: "h" }],
      settings: { environmentIcon: "hologram" }
    })
    expect(config).toMatchObject({
      issues: [{ kind: "keybindings.malformed-config" }],
      availableEditors: ["zed"],
      remoteOpenTargets: [],
      settings: { environmentIcon: null }
    })
    expect(config.providers).toHaveLength(1)
    expect(config).not.toHaveProperty("holograms")
  })

  it.each([
    ["a theme without a name", { type: "environmentThemesUpdated", payload: { themes: [{ id: "dusk" }] } }],
    ["an event of another version", { version: 2, type: "providerStatuses", payload: { providers: [] } }],
    ["an unknown event", { type: "hologramsUpdated", payload: {} }]
  ])("is not changed by %s", (_, event) => {
    expect(decoded(ServerConfigStreamEvent, { version: 1, ...event })).toBe("SchemaError")
  })

  it.each([
    ["laptop", "mac-mini", "laptop"],
    [null, "mac-mini", "mac-mini"],
    [null, undefined, "server"]
  ])("with the icon %s on a %s shows a %s", (environmentIcon, machine, expected) => {
    const platform = { ...olderConfig.environment.platform, ...(machine === undefined ? {} : { machine }) }
    const config = readConfig({
      ...olderConfig,
      environment: { ...olderConfig.environment, platform },
      settings: { environmentIcon }
    })
    expect(resolveEnvironmentMachineKind(config)).toBe(expected)
    expect(resolveEnvironmentMachineKind(null)).toBe("server")
  })

  it("offers a provider that does not say whether it is there", () => {
    expect([{}, { availability: "unavailable" } as const].map(isProviderAvailable)).toEqual([true, false])
  })
})

describe("a computer's theme", () => {
  it.each([
    [
      "an id",
      EnvironmentThemeId,
      ["dark-blue", "7", "darker", "a".repeat(48)],
      ["dark", "system", "-a", "Dusk", "a".repeat(49)]
    ],
    ["a colour", EnvironmentThemeColor, ["#abc", "#AABBCC"], ["#abcd", "abc", "#ggg"]]
  ])("takes %s only in its form", (_, schema, good, bad) => {
    expect(good.filter((text) => !Schema.is(schema)(text))).toEqual([])
    expect(bad.filter((text) => Schema.is(schema)(text))).toEqual([])
  })

  it("names its colours by letters and digits", () => {
    const theme = { id: "dusk", name: "Dusk", appearance: "dark" }
    expect(decoded(EnvironmentTheme, { ...theme, colors: { text2: " #fff " } })).toEqual({
      ...theme,
      colors: { text2: "#fff" }
    })
    expect(decoded(EnvironmentTheme, { ...theme, colors: { "text-2": "#fff" } })).toBe("SchemaError")
  })

  it.each([
    [{ canvas: "#fff" }, false],
    [{ canvas: "#fff", accent: "#000" }, true],
    [{ colors: {} }, false],
    [{ colors: { text: "#000" } }, true],
    [{ variants: { dark: { text: "#000" } } }, false]
  ])("with %j can be drawn: %s", (colors, drawable) => {
    expect(environmentThemeFileHasColors({ name: "Dusk", appearance: "dark", ...colors })).toBe(drawable)
  })
})

describe("updates and diagnostics", () => {
  const usage = { sampledAt: 0, cpuCount: 8, availableMemoryBytes: 1, totalMemoryBytes: 2 }

  it.each([
    [
      "a result names the desktop program otherwise than the capability does",
      ServerSelfUpdateResult,
      { targetVersion: "2", method: "desktop-managed" },
      false
    ],
    ["and as it should", ServerSelfUpdateResult, { targetVersion: "2", method: "desktop-app" }, true],
    [
      "no process has the pid 0",
      ServerSignalProcessInput,
      { pid: 0, startTimeMs: 0, signal: "SIGINT" },
      false
    ],
    [
      "a process may start with time",
      ServerSignalProcessInput,
      { pid: 1, startTimeMs: 0, signal: "SIGINT" },
      true
    ],
    ["half the processors", HostResourcesSnapshot, { ...usage, cpuUtilization: 0.5 }, true],
    ["more than all processors", HostResourcesSnapshot, { ...usage, cpuUtilization: 1.1 }, false],
    [
      "a question for processes",
      ResourceMonitorCommand,
      { version: 3, type: "processTable", requestId: "r" },
      true
    ],
    ["is no answer", ResourceMonitorEvent, { version: 3, type: "processTable", requestId: "r" }, false],
    ["an older monitor", ResourceMonitorCommand, { version: 2, type: "shutdown" }, false],
    [
      "an interval of nothing",
      DesktopTelemetryControlMessage,
      { version: 1, type: "setHostPowerIntervals", activeIntervalMs: 0, idleIntervalMs: 1 },
      false
    ]
  ])("%s", (_, schema, value, readable) => {
    expect(decoded(schema, value)).toEqual(readable ? value : "SchemaError")
  })

  it("reads null as no limit of speed", () => {
    const { speedLimitPercent } = DesktopHostTelemetrySnapshot.fields
    expect(decoded(speedLimitPercent, null)).toEqual(Option.none())
  })

  it("counts days, without asking whether they exist", () => {
    expect([" 2026-13-45 ", "2026-1-2"].map((day) => decoded(UsageDay, day))).toEqual([
      "2026-13-45",
      "SchemaError"
    ])
    expect(decoded(UsageBucket.fields.hourStart, "  ")).toBe("SchemaError")
  })

  it("says what failed", () => {
    expect(new ServerSelfUpdateError({ reason: "no space" }).message).toBe("Server update failed: no space")
    expect(new UsageReadError({ reason: "scanFailed", detail: "x" }).message).toBe(
      "Usage read failed (scanFailed): x"
    )
  })
})
