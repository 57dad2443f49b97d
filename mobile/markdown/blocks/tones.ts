import { oneOf } from "./fields"

export type ItemTone = "default" | "risk" | "done"

export const itemTone = (value: unknown): ItemTone => oneOf(["risk", "done"], value) ?? "default"

export const TONE_SUFFIX: Readonly<Record<ItemTone, string>> = {
  default: "",
  risk: "（风险）",
  done: "（已完成）"
}
