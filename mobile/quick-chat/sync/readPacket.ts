import { QUICK_TITLE_MAX_CHARACTERS, QuickTurnStep } from "@quarnix/contracts/ai/quickConversation"
import { QuickPacket } from "@quarnix/contracts/ai/quickSyncPackets"
import * as Predicate from "effect/Predicate"
import * as Schema from "effect/Schema"
import { truncateQuickOcrText } from "../attachments/quickAttachment"
import { fitPacket } from "./packetSize"

const KINDS: ReadonlySet<unknown> = new Set(["quick.sync", "quick.delete", "quick.transfer"])

const isQuickPacket = Schema.is(QuickPacket)

const first = (text: string, most: number): string => Array.from(text).slice(0, most).join("")

/** How many characters stay of a recognised text that is too long. The rest is room for the mark. */
const OCR_KEPT = 19_980

const isStepKind = Schema.is(QuickTurnStep.fields.kind)

/**
 * Makes what a computer sends fit for this phone, before it is checked. What is too long is cut. The computer may be newer or
 * older than the app: an unknown kind of step becomes "other", and what is null is left out.
 */
const asKept = (key: string, value: unknown): unknown => {
  if (value === null && !/^\d+$/.test(key)) return undefined
  if (key === "steps" && Array.isArray(value)) {
    return value.map((step: unknown) =>
      Predicate.hasProperty(step, "kind") && !isStepKind(step.kind) ? { ...step, kind: "other" } : step
    )
  }
  if (key === "ocrText" && typeof value === "string") return truncateQuickOcrText(value, OCR_KEPT)
  if (key === "conversation" && Predicate.hasProperty(value, "title") && typeof value.title === "string") {
    return { ...value, title: first(value.title, QUICK_TITLE_MAX_CHARACTERS) }
  }
  return value
}

/** "unknown" may be valid for a later version, "invalid" is not for any. Unknown members are kept. */
export const parseQuickPacket = (plaintext: string): QuickPacket | "invalid" | "unknown" => {
  let value: unknown
  try {
    value = JSON.parse(plaintext, asKept)
  } catch {
    return "invalid"
  }
  if (isQuickPacket(value)) return value.kind === "quick.sync" ? (fitPacket(value) ?? "invalid") : value
  if (!Predicate.hasProperty(value, "kind") || typeof value.kind !== "string") return "invalid"
  const isOfThisVersion = Predicate.hasProperty(value, "v") && value.v === 1
  return isOfThisVersion && KINDS.has(value.kind) ? "invalid" : "unknown"
}
