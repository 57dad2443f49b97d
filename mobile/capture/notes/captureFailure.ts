import { isFilled } from "@quarnix/shared/jsonFields"
import * as Predicate from "effect/Predicate"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { CASE_GONE } from "./queuedNote"

// The errors with which a computer refuses a note. Any other failure is taken for a lost connection, and tried again.

const TAGS = ["VeskoraVoiceError", "VeskoraCaptureError", "EnvironmentAuthorizationError"] as const

interface CaptureErrorInfo {
  readonly tag: (typeof TAGS)[number] | null
  readonly reason: string | null
  /** Null if the computer's message is not meant for the lawyer. */
  readonly message: string | null
}

const memberOf = (error: unknown, name: string): string | null => {
  const member = Predicate.hasProperty(error, name) ? error[name] : null
  return isFilled(member) ? member : null
}

export const captureErrorInfo = (error: unknown): CaptureErrorInfo => {
  const tag = TAGS.find((each) => Predicate.isTagged(error, each)) ?? null
  return {
    tag,
    reason: memberOf(error, "reason") ?? memberOf(error, "code"),
    message: tag === null ? null : userFacingErrorText(error, "").trim() || null
  }
}

type CaptureFailureAction =
  /** Another try would fail, too. The lawyer decides what becomes of the recording. */
  | { readonly kind: "ask"; readonly notice: string }
  | { readonly kind: "retry-later"; readonly notice: string | null }

/** The next try may succeed: by then the speech component may be installed, or no longer busy. */
const PASSING_VOICE_REASONS = new Set(["component_missing", "busy", "failed"])

export const captureFailureAction = ({ message, reason, tag }: CaptureErrorInfo): CaptureFailureAction => {
  switch (tag) {
    case "VeskoraVoiceError":
      if (reason === "busy") return { kind: "retry-later", notice: null }
      if (reason !== null && PASSING_VOICE_REASONS.has(reason))
        return { kind: "retry-later", notice: message ?? "转写没成功，稍后会再试" }
      return { kind: "ask", notice: message ?? "这段录音没能写成文字" }
    case "VeskoraCaptureError":
      if (reason === "not_found") return { kind: "ask", notice: CASE_GONE }
      if (reason === "invalid") return { kind: "ask", notice: message ?? "电脑没收下这条随记" }
      return { kind: "retry-later", notice: message }
    // Tried again, because the right can still be granted on the computer. Until then the notice says what is missing.
    case "EnvironmentAuthorizationError":
      return { kind: "retry-later", notice: message }
    case null:
      return { kind: "retry-later", notice: null }
  }
}
