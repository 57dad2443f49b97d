import { AI_PATHS } from "@quarnix/contracts/ai/aiService"
import { isFilled, isJsonObject } from "@quarnix/shared/jsonFields"
import { jsonAnswer } from "./jsonAnswer"

export interface QuickChatModel {
  readonly id: string
  readonly label: string
  readonly supportsVision: boolean
  readonly supportsTools: boolean
  /** How many tokens the model can read at once. */
  readonly contextWindow?: number
  readonly maxOutputTokens?: number
}

const isPositive = (value: unknown): value is number => typeof value === "number" && value > 0

const modelOf = (entry: unknown): ReadonlyArray<QuickChatModel> => {
  if (!isJsonObject(entry) || !isFilled(entry["id"])) return []
  const { context_window: contextWindow, display_name: label, id, max_output_tokens: most } = entry
  return [
    {
      id,
      label: isFilled(label) ? label : id,
      supportsVision: entry["supports_vision"] === true,
      supportsTools: entry["supports_tools"] !== false,
      ...(isPositive(contextWindow) && { contextWindow }),
      ...(isPositive(most) && { maxOutputTokens: most })
    }
  ]
}

/** The models in the service's answer, in its order. Invalid entries are left out. */
const modelsIn = (answer: unknown): ReadonlyArray<QuickChatModel> => {
  const lists = isJsonObject(answer) ? [answer["models"], answer["data"]] : [answer]
  return (lists.find(Array.isArray) ?? []).flatMap(modelOf)
}

/** The models that the signed-in account may use. */
export const listModels = async (): Promise<ReadonlyArray<QuickChatModel>> =>
  modelsIn(await jsonAnswer({ path: AI_PATHS.models }))
