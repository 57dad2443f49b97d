import type { VeskoraThreadActionErrorReason } from "@quarnix/contracts/product/threadActions"
import * as Predicate from "effect/Predicate"
import { userFacingErrorText } from "../theme/text/errorTexts"

export const THREAD_NOT_FOUND = "会话不存在"

const KNOWN: ReadonlyArray<readonly [VeskoraThreadActionErrorReason, string]> = [
  ["not_found", THREAD_NOT_FOUND],
  ["running", "会话运行中"],
  ["already_in_project", "会话已在案件里"]
]

/** Texts for errors that have only a reason, and no message. */
const REASONS: ReadonlyMap<unknown, string> = new Map(KNOWN)

/** Why a computer did not do something with a whole conversation, or `otherwise` where it does not say. */
export const threadActionErrorMessage = (error: unknown, otherwise = "操作失败"): string =>
  userFacingErrorText(
    error,
    (Predicate.hasProperty(error, "reason") && REASONS.get(error.reason)) || otherwise
  )
