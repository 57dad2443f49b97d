import * as Predicate from "effect/Predicate"
import type { LineIconName } from "../../theme/icons/lineIconBodies"
import { NOT_ALLOWED } from "../../theme/text/errorTexts"
import { type BlockMark, normalizeBlockMark } from "./blockMarks"
import { oneOf, record } from "./fields"

/** What a computer can do with a block, or with one of its items, in the case. */
export const BLOCK_ACTION_LABELS = {
  calendar: "加入日程",
  task: "建任务",
  fact: "确认为案件事实",
  evidence: "加入证据清单",
  "verify-citation": "核验法条",
  artifact: "存为文书"
} as const

export type BlockActionKind = keyof typeof BLOCK_ACTION_LABELS

export const BLOCK_ACTION_ICONS = {
  calendar: "block_calendar_add",
  task: "block_save",
  fact: "block_verify",
  evidence: "block_verify",
  "verify-citation": "block_verify",
  artifact: "block_save"
} as const satisfies Record<BlockActionKind, LineIconName>

/** When to remind the user, in minutes before the day that she picked. */
export const CALENDAR_REMINDER_OFFSETS = [1440]

const BLOCK_ACTION_FAILURE_MESSAGES = {
  no_project: "先把会话加入案件",
  unsupported: "电脑上的梧岚暂不支持这个操作，请先更新电脑端",
  not_found: "没找到这块内容，可能已被修改",
  failed: "操作没有完成，请稍后再试"
} as const

export type BlockActionFailureCode = keyof typeof BLOCK_ACTION_FAILURE_MESSAGES

const FAILURE_CODES = Object.keys(BLOCK_ACTION_FAILURE_MESSAGES) as ReadonlyArray<BlockActionFailureCode>

export type BlockActionResponse =
  | { readonly ok: true; readonly mark: BlockMark }
  | { readonly ok: false; readonly code: BlockActionFailureCode; readonly reason: string }

/** Reads a computer's answer. One that cannot be read counts as a failure. */
export const normalizeBlockActionResponse = (reply: unknown): BlockActionResponse => {
  const { code, mark, ok, reason } = record(reply) ?? {}
  const recorded = ok === true ? normalizeBlockMark(mark) : null
  if (recorded !== null) return { ok: true, mark: recorded }
  return ok === false
    ? {
        ok,
        code: oneOf(FAILURE_CODES, code) ?? "failed",
        reason: typeof reason === "string" ? reason.trim() : ""
      }
    : { ok: false, code: "failed", reason: "" }
}

/** The computer's own reason if it is in Chinese, and so meant for the user; otherwise ours. */
export const blockActionFailureMessage = (code: BlockActionFailureCode, reason: string): string =>
  /[\u4e00-\u9fff]/.test(reason) ? reason : BLOCK_ACTION_FAILURE_MESSAGES[code]

const NOT_CONNECTED = /not connected|disconnected|socket|network|timed? ?out/i

/** Tells the user why the computer did not answer. */
export const blockActionTransportMessage = (failure: unknown): string => {
  const { message } = record(failure) ?? {}
  if (Predicate.isTagged(failure, "EnvironmentAuthorizationError")) return NOT_ALLOWED
  return Predicate.isTagged(failure, "EnvironmentRpcUnavailableError") ||
    (typeof message === "string" && NOT_CONNECTED.test(message))
    ? "电脑没有连上，稍后再试"
    : BLOCK_ACTION_FAILURE_MESSAGES.failed
}
