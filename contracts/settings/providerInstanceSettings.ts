import * as Schema from "effect/Schema"
import * as SchemaTransformation from "effect/SchemaTransformation"
import type { ProviderInstanceConfig } from "../providers/providerInstances.ts"
import { CustomModelSetting } from "../providers/providerOptions.ts"
import { TrimmedString, withDefault } from "../schema.ts"

/** How a settings form shows a field. Without `control` it is a plain text input. */
export interface ProviderSettingsFormHints {
  readonly hidden?: true
  readonly placeholder?: string
  readonly control?: "select" | "password"
  readonly options?: ReadonlyArray<{ readonly value: string; readonly label: string }>
  /** Saving an emptied input leaves the key out, so that the default applies, or saves the empty text. */
  readonly clearWhenEmpty?: "omit" | "persist"
}

const formField =
  (title: string, description: string, providerSettingsForm: ProviderSettingsFormHints = {}) =>
  <S extends Schema.Top>(schema: S) =>
    schema.pipe(
      Schema.annotateEncoded<S>({ title, description }),
      Schema.annotateKey({ title, description, providerSettingsForm })
    )

const hidden = { providerSettingsForm: { hidden: true } satisfies ProviderSettingsFormHints }

/** Names the fields in the order in which a form shows them. A field that is not named is not shown. */
const formOrder = (...order: ReadonlyArray<string>) => ({ providerSettingsFormSchema: { order } })

const text = withDefault(TrimmedString, "")
const customModels = withDefault(Schema.Array(CustomModelSetting), []).annotateKey(hidden)

/** Whether a driver is on unless the user says otherwise. A driver that is not in this list is on. */
const ENABLED_BY_DEFAULT: ReadonlyMap<string, boolean> = new Map([
  ["codex", true],
  ["claudeAgent", true],
  ["cursor", false],
  ["grok", false],
  ["opencode", false],
  ["antigravity", false]
])
const isEnabledByDefault = (driver: string) => ENABLED_BY_DEFAULT.get(driver) ?? true
const enabled = (driver: string) =>
  withDefault(Schema.Boolean, isEnabledByDefault(driver)).annotateKey(hidden)

/** A path that was left empty means the driver's command. */
const binaryPath = (command: string) =>
  withDefault(
    TrimmedString.pipe(
      Schema.decodeTo(
        Schema.String,
        SchemaTransformation.transform({ decode: (path) => path || command, encode: (path) => path })
      )
    ),
    command
  )

export const CodexSettings = Schema.Struct({
  enabled: enabled("codex"),
  binaryPath: binaryPath("codex").pipe(
    formField("Binary path", "Path to the Codex binary used by this instance.", {
      placeholder: "codex",
      clearWhenEmpty: "omit"
    })
  ),
  homePath: text.pipe(
    formField("CODEX_HOME path", "Custom Codex home and config directory.", {
      placeholder: "~/.codex",
      clearWhenEmpty: "omit"
    })
  ),
  shadowHomePath: text.pipe(
    formField(
      "Shadow home path",
      "Account-specific Codex home. Keeps auth.json separate while sharing state from CODEX_HOME.",
      { placeholder: "~/.codex-orvel/personal", clearWhenEmpty: "omit" }
    )
  ),
  launchArgs: text.pipe(
    formField("Launch arguments", "Additional CLI arguments passed to codex app-server on session start.")
  ),
  customModels
}).annotate(formOrder("binaryPath", "homePath", "shadowHomePath", "launchArgs"))
export type CodexSettings = typeof CodexSettings.Type

/** Tokens after which a session is compacted: nothing, or 100000 to 1000000. */
export const AutoCompactWindow = TrimmedString.check(Schema.isPattern(/^(?:|[1-9]\d{5}|1000000)$/))

export const ClaudeSettings = Schema.Struct({
  enabled: enabled("claudeAgent"),
  binaryPath: binaryPath("claude").pipe(
    formField("Binary path", "Path to the Claude binary used by this instance.", {
      placeholder: "claude",
      clearWhenEmpty: "omit"
    })
  ),
  homePath: text.pipe(
    formField(
      "CLAUDE_CONFIG_DIR path",
      "Custom Claude home and config directory. Keeps .claude.json and .claude separate.",
      { placeholder: "~/.claude", clearWhenEmpty: "omit" }
    )
  ),
  customModels,
  launchArgs: withDefault(Schema.String, "").pipe(
    formField("Launch arguments", "Additional CLI arguments passed on session start.", {
      placeholder: "e.g. --chrome",
      clearWhenEmpty: "omit"
    })
  ),
  autoCompactWindow: withDefault(AutoCompactWindow, "").pipe(
    formField(
      "Auto-compact after",
      "Compact after 100,000 to 1,000,000 tokens. Leave empty to use Claude's default.",
      { placeholder: "e.g. 300000", clearWhenEmpty: "omit" }
    )
  )
}).annotate(formOrder("binaryPath", "homePath", "autoCompactWindow", "launchArgs"))
export type ClaudeSettings = typeof ClaudeSettings.Type

export const CursorSettings = Schema.Struct({
  enabled: enabled("cursor"),
  binaryPath: binaryPath("cursor-agent").pipe(
    formField("Binary path", "Path to the Cursor agent binary.", {
      placeholder: "cursor-agent",
      clearWhenEmpty: "omit"
    })
  ),
  apiEndpoint: text.pipe(
    formField("API endpoint", "Override the Cursor API endpoint for this instance.", {
      placeholder: "https://...",
      clearWhenEmpty: "omit"
    })
  ),
  customModels
}).annotate(formOrder("binaryPath", "apiEndpoint"))
export type CursorSettings = typeof CursorSettings.Type

export const GrokSettings = Schema.Struct({
  enabled: enabled("grok"),
  binaryPath: binaryPath("grok").pipe(
    formField("Binary path", "Path to the Grok CLI binary.", { placeholder: "grok", clearWhenEmpty: "omit" })
  ),
  customModels
}).annotate(formOrder("binaryPath"))
export type GrokSettings = typeof GrokSettings.Type

export const ANTIGRAVITY_AUTH_METHODS = [
  { value: "oauth-personal", label: "Google account" },
  { value: "oauth-business", label: "Gemini Enterprise" },
  { value: "gemini-api-key", label: "Gemini API key" },
  { value: "agent-platform", label: "Agent Platform (Vertex AI)" }
] as const

export const AntigravityAuthMethod = Schema.Literals(ANTIGRAVITY_AUTH_METHODS.map(({ value }) => value))
export type AntigravityAuthMethod = typeof AntigravityAuthMethod.Type

export const AntigravitySettings = Schema.Struct({
  enabled: enabled("antigravity"),
  authMethod: withDefault(AntigravityAuthMethod, "oauth-personal").pipe(
    formField(
      "Sign-in method",
      "Google account uses your Antigravity subscription. Gemini Enterprise needs a GCP project and location. API key and Agent Platform bill the credential you enter.",
      { control: "select", options: ANTIGRAVITY_AUTH_METHODS, clearWhenEmpty: "omit" }
    )
  ),
  apiKey: text.pipe(
    formField(
      "API key",
      "Gemini API key, or a Vertex AI express key for Agent Platform. Held in this computer's secret store.",
      { control: "password", placeholder: "Optional", clearWhenEmpty: "omit" }
    )
  ),
  gcpProject: text.pipe(
    formField(
      "GCP project",
      "Required for Gemini Enterprise. Agent Platform uses it when no API key is set.",
      { placeholder: "my-project-id", clearWhenEmpty: "omit" }
    )
  ),
  gcpLocation: text.pipe(
    formField("GCP location", "Region for Gemini Enterprise or Agent Platform, such as us-central1.", {
      placeholder: "us-central1",
      clearWhenEmpty: "omit"
    })
  ),
  /** Empty means automatic selection, so there is no command to fall back to. */
  binaryPath: text.pipe(
    formField(
      "Binary path",
      "Optional path to the official Antigravity ACP executable. Leave empty for automatic selection.",
      { placeholder: "Automatic", clearWhenEmpty: "persist" }
    )
  ),
  customModels
}).annotate(formOrder("authMethod", "apiKey", "gcpProject", "gcpLocation", "binaryPath"))
export type AntigravitySettings = typeof AntigravitySettings.Type

export const OpenCodeSettings = Schema.Struct({
  enabled: enabled("opencode"),
  binaryPath: binaryPath("opencode").pipe(
    formField("Binary path", "Path to the OpenCode binary.", {
      placeholder: "opencode",
      clearWhenEmpty: "omit"
    })
  ),
  serverUrl: text.pipe(
    formField("Server URL", "Leave blank to let Orvel Code spawn the server when needed.", {
      placeholder: "http://127.0.0.1:4096",
      clearWhenEmpty: "omit"
    })
  ),
  serverPassword: text.pipe(
    formField("Server password", "Password of the OpenCode server. Held in this computer's secret store.", {
      control: "password",
      placeholder: "Optional",
      clearWhenEmpty: "omit"
    })
  ),
  customModels
}).annotate(formOrder("binaryPath", "serverUrl", "serverPassword"))
export type OpenCodeSettings = typeof OpenCodeSettings.Type

/** The settings of the built-in drivers, by driver. */
export const BuiltInDriverSettings = Schema.Struct({
  codex: withDefault(CodexSettings, {}),
  claudeAgent: withDefault(ClaudeSettings, {}),
  cursor: withDefault(CursorSettings, {}),
  grok: withDefault(GrokSettings, {}),
  opencode: withDefault(OpenCodeSettings, {}),
  antigravity: withDefault(AntigravitySettings, {})
})
export type BuiltInDriverSettings = typeof BuiltInDriverSettings.Type

/** The `enabled` flag inside an instance's free-form settings, where there is one. */
export const providerInstanceConfigEnabledFlag = (config: unknown): boolean | undefined => {
  if (typeof config !== "object" || config === null || Array.isArray(config)) return undefined
  const flag = (config as Readonly<Record<string, unknown>>)["enabled"]
  return typeof flag === "boolean" ? flag : undefined
}

/** Off on either side wins. Where neither side says anything, the driver's own default holds. */
export const resolveProviderInstanceEnabled = (
  instance: Pick<ProviderInstanceConfig, "driver" | "enabled" | "config">
): boolean => {
  const flag = providerInstanceConfigEnabledFlag(instance.config)
  if (instance.enabled === false || flag === false) return false
  return instance.enabled ?? flag ?? isEnabledByDefault(instance.driver)
}
