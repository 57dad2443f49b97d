/** The phone's tools, by the names under which uses of them are remembered. */
export const TOOL_KEYS = [
  "image",
  "contract-review",
  "voice-memo",
  "evidence",
  "redaction",
  "import-wechat",
  "image-extract",
  "video-extract",
  "calculator",
  "conflict-check"
] as const
export type ToolKey = (typeof TOOL_KEYS)[number]

export const isToolKey = (value: unknown): value is ToolKey => TOOL_KEYS.some((key) => key === value)
