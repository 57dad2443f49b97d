import * as Predicate from "effect/Predicate"

// What a model writes is checked like any other input. The messages go back to it, so that it can do better.

export type ToolInput = Readonly<Record<PropertyKey, unknown>>

export const invalidInput = (name: string) => new Error(`工具参数 ${name} 无效`)

export const toolInput = (value: unknown): ToolInput => {
  if (!Predicate.isObject(value)) throw new Error("工具参数必须是 JSON 对象")
  return value
}

export const boundedText = (input: ToolInput, name: string, least: number, most: number): string => {
  const value = input[name]
  if (typeof value !== "string" || value.length > most || value.trim().length < least)
    throw invalidInput(name)
  return value.trim()
}

export const boundedNumber = (value: unknown, most: number): number => {
  if (!Number.isInteger(value) || Number(value) < 1 || Number(value) > most)
    throw new Error("工具参数数字超出范围")
  return Number(value)
}

/** How many results are wanted. */
export const resultCount = (value: unknown): number => (value === undefined ? 8 : boundedNumber(value, 10))
