import * as Predicate from "effect/Predicate"

export type VeskoraRisk = "low" | "medium" | "high"

/** What the desktop program says of an activity in the user's own words. */
export interface VeskoraActivityMeta {
  readonly kind: "tool" | "thought" | "context" | "compaction"
  readonly toolName?: string
  readonly label?: string
  readonly risk?: VeskoraRisk
}

const KINDS: ReadonlyArray<unknown> = ["tool", "thought", "context", "compaction"]
const RISKS: ReadonlyArray<unknown> = ["low", "medium", "high"]

const text = (value: unknown) => (typeof value === "string" && value.trim() !== "" ? value.trim() : undefined)

export const parseVeskoraActivityMeta = (value: unknown): VeskoraActivityMeta | null => {
  if (!Predicate.isObject(value) || !KINDS.includes(value["kind"])) return null
  const toolName = text(value["toolName"])
  const label = text(value["label"])
  return {
    kind: value["kind"] as VeskoraActivityMeta["kind"],
    ...(toolName !== undefined && { toolName }),
    ...(label !== undefined && { label }),
    ...(RISKS.includes(value["risk"]) && { risk: value["risk"] as VeskoraRisk })
  }
}
