import { withoutUrlSecrets } from "./withoutUrlSecrets.ts"

// What a log may say of a failure. Messages, field values and causes can hold case text, tokens or addresses, so
// only names, trace ids and stack frames are taken, each held against a pattern.

interface SafeErrorLogAttributes {
  readonly errorType: "error" | "null" | "array" | "primitive" | "object"
  readonly errorName?: string
  readonly errorTag?: string
  readonly traceId?: string
  readonly stack?: string
}

const SAFE_NAME =
  /^(?:Error|EvalError|RangeError|ReferenceError|SyntaxError|TypeError|URIError|AggregateError|DOMException|[A-Za-z][A-Za-z0-9]*(?:Error|Failure))$/
const TRACE_ID = /^[A-Za-z0-9._:-]{1,128}$/
const STACK_FRAME = /^\s*at\s+|^[^@\s]+@(?:https?|file):\/\//
const MAX_STACK_LINES = 32

/** Getters of foreign errors may throw. */
const read = (value: object, key: string): unknown => {
  try {
    return (value as Record<string, unknown>)[key]
  } catch {
    return undefined
  }
}

const matching = (value: unknown, pattern: RegExp) =>
  typeof value === "string" && pattern.test(value) ? value : undefined

const traceIdOf = (value: unknown): string | undefined => {
  const visited = new Set<unknown>()
  while (typeof value === "object" && value !== null && !visited.has(value)) {
    const traceId = matching(read(value, "traceId"), TRACE_ID)
    if (traceId !== undefined) return traceId
    visited.add(value)
    value = read(value, "cause")
  }
  return undefined
}

const stackOf = (error: Error): string | undefined => {
  const stack = read(error, "stack")
  if (typeof stack !== "string") return undefined
  const frames = stack
    .split(/\r?\n/)
    .filter((line) => STACK_FRAME.test(line))
    .slice(0, MAX_STACK_LINES)
    .map(withoutUrlSecrets)
  return frames.length > 0 ? frames.join("\n") : undefined
}

const typeOf = (value: unknown) => {
  if (value === null) return "null"
  if (Array.isArray(value)) return "array"
  return typeof value === "object" ? "object" : "primitive"
}

const present = <A extends object>(attributes: A) =>
  Object.fromEntries(Object.entries(attributes).filter(([, value]) => value !== undefined))

export const safeErrorLogAttributes = (value: unknown): SafeErrorLogAttributes => {
  const isObject = typeof value === "object" && value !== null
  const errorTag = isObject ? matching(read(value, "_tag"), SAFE_NAME) : undefined
  const traceId = traceIdOf(value)
  return value instanceof Error
    ? {
        errorType: "error",
        ...present({
          errorName: matching(read(value, "name"), SAFE_NAME),
          errorTag,
          traceId,
          stack: stackOf(value)
        })
      }
    : { errorType: typeOf(value), ...present({ errorTag, traceId }) }
}
