/** What may answer. The last one cannot look anything up. */
export const MODELS = [
  {
    id: "deepseek/deepseek-v4-pro",
    display_name: "deepseek-v4-pro",
    context_window: 128_000,
    max_output_tokens: 16_384
  },
  { id: "moonshot/kimi-k3", display_name: "kimi-k3", context_window: 256_000 },
  { id: "google/gemini-3.8-flash", display_name: "gemini-3.8-flash", supports_vision: true },
  { id: "zhipu/glm-5.3", supports_tools: false, context_window: 32_000 }
] as const
