import * as Predicate from "effect/Predicate"

// Most failures carry an English text for developers. The app shows only sentences that a lawyer can read.

/** Shown for a reply of the computer that the app does not understand. */
export const REMOTE_UNRECOGNIZED_RESULT_COPY =
  "电脑端返回了无法识别的结果，请把电脑上的梧岚更新到最新版后重试"

/** Shown if the computer lets this phone read, but not do what was asked. */
export const NOT_ALLOWED = "没有权限执行这个操作"

const CHINESE = /[\u4e00-\u9fff]/
/** One or two English words may name a product or a protocol. Three make a sentence of a program's own. */
const THREE_ENGLISH_WORDS = /[a-z]\s+[a-z]+\s+[a-z]/i
/** Paths hold names that the user has given: "EACCES: permission denied, open '/案件/起诉状.md'" is English all the same. */
const PATH = /(^|[\s'"(:])(?:[a-z]:)?[\\/][^\s'"]*/gi
const QUOTED = /'[^']*'|"[^"]*"/g
/** "connect ECONNREFUSED 张律师的电脑:80": a system's own words, whatever name stands in them. */
const SYSTEM_FAILURE = /(?:^|: )E[A-Z]{3,}: |^[a-z]+ E[A-Z]{4,}\b/
const ENGLISH_WORD = /[a-z]{3}/i

/** An error whose message the user reads as it is, even if it holds English names of files. */
export class UserFacingError extends Error {
  override readonly name = "UserFacingError"
}

const messageOf = (error: unknown): string => {
  if (typeof error === "string") return error
  const message = Predicate.hasProperty(error, "message") ? error.message : undefined
  return typeof message === "string" ? message : ""
}

const isForUser = (message: string): boolean =>
  CHINESE.test(message.replace(PATH, "$1").replace(QUOTED, "")) &&
  !THREE_ENGLISH_WORDS.test(message) &&
  !SYSTEM_FAILURE.test(message) &&
  !message.includes("Expected")

const MOST_STEPS = 5

/** The failure's own words where they are for the user, else the fallback, which says what failed. */
export const userFacingErrorText = (error: unknown, fallback: string): string => {
  if (error instanceof UserFacingError) return error.message
  if (Predicate.isTagged(error, "SchemaError")) return REMOTE_UNRECOGNIZED_RESULT_COPY
  // An error may only say which step has failed, and hold the reason as its cause: a full disk is three causes further down.
  let step: unknown = error
  for (let depth = 0; depth < MOST_STEPS; depth++) {
    const message = messageOf(step)
    if (isForUser(message)) return message
    if (!Predicate.hasProperty(step, "cause")) break
    step = step.cause
  }
  return Predicate.isTagged(error, "EnvironmentAuthorizationError") ? NOT_ALLOWED : fallback
}

/** Whether a text is Chinese without a single English word. */
export const looksLikeChineseCopy = (text: string): boolean => CHINESE.test(text) && !ENGLISH_WORD.test(text)
