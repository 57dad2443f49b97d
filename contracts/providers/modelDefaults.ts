// Tables by driver kind. A slug is the vendor's own name for a model, and is handed to the agent unchanged.

export const DEFAULT_MODEL = "gpt-5.6-sol"

/** The default models, in order of preference. */
export const PREFERRED_DEFAULT_CODEX_MODELS = ["gpt-5.6-sol", "gpt-5.6-terra"] as const

/** The model with which the server writes texts of its own, such as the titles of threads. */
export const DEFAULT_TEXT_GENERATION_MODEL = "gpt-5.6-luna"
export const DEFAULT_TEXT_GENERATION_REASONING_EFFORT = "low"

export const ANTIGRAVITY_DEFAULT_MODEL = "antigravity-default"

/** The model of a new thread. */
export const DEFAULT_MODEL_BY_PROVIDER: ReadonlyMap<string, string> = new Map([
  ["codex", DEFAULT_MODEL],
  ["claudeAgent", "claude-sonnet-5"],
  ["cursor", "auto"],
  ["grok", "grok-build"],
  ["opencode", "openai/gpt-5"],
  ["antigravity", ANTIGRAVITY_DEFAULT_MODEL]
])

export const DEFAULT_TEXT_GENERATION_MODEL_BY_PROVIDER: ReadonlyMap<string, string> = new Map([
  ["codex", DEFAULT_TEXT_GENERATION_MODEL],
  ["antigravity", ANTIGRAVITY_DEFAULT_MODEL],
  ["claudeAgent", "claude-haiku-4-5"],
  ["cursor", "composer-2"],
  ["opencode", "openai/gpt-5"]
])

/** From a short or old slug to the one in use: "5.4" means "gpt-5.4". The result is not looked up again. */
export const MODEL_SLUG_ALIASES_BY_PROVIDER: ReadonlyMap<string, ReadonlyMap<string, string>> = new Map([
  [
    "codex",
    new Map([
      ["gpt-5-codex", "gpt-5.4"],
      ["5.4", "gpt-5.4"],
      ["5.3", "gpt-5.3-codex"],
      ["gpt-5.3", "gpt-5.3-codex"],
      ["5.3-spark", "gpt-5.3-codex-spark"],
      ["gpt-5.3-spark", "gpt-5.3-codex-spark"]
    ])
  ],
  ["claudeAgent", new Map()],
  [
    "cursor",
    new Map([
      ["composer", "composer-2"],
      ["composer-1.5", "composer-1.5"],
      ["composer-1", "composer-1.5"],
      ["opus-4.6-thinking", "claude-opus-4-6"],
      ["opus-4.6", "claude-opus-4-6"],
      ["sonnet-4.6-thinking", "claude-sonnet-4-6"],
      ["sonnet-4.6", "claude-sonnet-4-6"],
      ["opus-4.5-thinking", "claude-opus-4-5"],
      ["opus-4.5", "claude-opus-4-5"]
    ])
  ],
  ["opencode", new Map()]
])

export const PROVIDER_DISPLAY_NAMES: ReadonlyMap<string, string> = new Map([
  ["antigravity", "Antigravity"],
  ["codex", "Codex"],
  ["claudeAgent", "Claude"],
  ["cursor", "Cursor"],
  ["grok", "Grok"],
  ["opencode", "OpenCode"]
])
