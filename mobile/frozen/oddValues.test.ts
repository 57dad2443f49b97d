import { WsRpcGroup } from "@quarnix/contracts/rpc/wsRpcGroup"
import type { Any, AnyWithProps } from "effect/rpc/Rpc"
import * as RpcSchema from "effect/rpc/RpcSchema"
import * as Schema from "effect/Schema"
import { readFileSync } from "node:fs"
import * as path from "node:path"
import { expect, it } from "vitest"

// Older and newer programs write a field differently, or leave it out. An entry that cannot be read must not take others with
// it, and its list must say how many are missing.

type Path = ReadonlyArray<string | number>

const ODD = [null, 7, "某个新的写法", undefined, {}]

/** How far below an entry of a list fields are changed. Deeper ones are never read on their own. */
const DEEPEST = 3

/** The paths of all entries of lists, and of the fields in them. */
const fieldsOfEntries = (value: unknown, depth = 0, at: Path = []): ReadonlyArray<Path> => {
  const isInEntry = depth > 0
  if (typeof value !== "object" || value === null || depth === DEEPEST) return isInEntry ? [at] : []
  const within = Object.entries(value).flatMap(([name, each]) =>
    fieldsOfEntries(each, isInEntry || Array.isArray(value) ? depth + 1 : 0, [...at, name])
  )
  return isInEntry ? [at, ...within] : within
}

const withValue = (value: unknown, [name, ...rest]: Path, odd: unknown): unknown => {
  if (name === undefined) return odd
  if (Array.isArray(value)) return value.with(Number(name), withValue(value[Number(name)], rest, odd))
  const { [name]: held, ...others } = value as Record<string, unknown>
  const next = withValue(held, rest, odd)
  return next === undefined ? others : { ...others, [name]: next }
}

/** Counts the entries of all lists in a value, together with those that it says are missing. */
const counted = (value: unknown): number => {
  if (typeof value !== "object" || value === null) return 0
  const { actions, leftOut = 0 } = value as {
    readonly leftOut?: number
    readonly actions?: { readonly total: number; readonly items: ReadonlyArray<unknown> }
  }
  const lists = Object.values(value).filter(Array.isArray)
  return lists.reduce((sum, { length }) => sum + length, leftOut + (actions?.total ?? 0))
}

const contentOf = (answer: unknown) => (answer as { readonly snapshot?: unknown }).snapshot ?? answer

it.each([
  "veskora.case.list",
  "veskora.case.overview",
  "veskora.case.materials",
  "veskora.workbench.snapshot",
  "veskora.assistant.snapshot",
  "veskora.review.get",
  "orchestration.subscribeShell"
])("an odd value in %s hides nothing else", (method) => {
  const { successSchema } = WsRpcGroup.requests.get(method) as Any & AnyWithProps
  const schema = RpcSchema.isStreamSchema(successSchema) ? successSchema.success : successSchema
  const decode = Schema.decodeUnknownSync(Schema.make<Schema.Codec<unknown>>(Schema.toCodecJson(schema).ast))
  const { full } = JSON.parse(readFileSync(path.join(import.meta.dirname, `answers/${method}.json`), "utf8"))
  const hidden = new Set<string>()
  for (const answer of full) {
    const whole = contentOf(answer)
    for (const field of fieldsOfEntries(answer)) {
      for (const odd of ODD) {
        if (odd === undefined && Number.isInteger(Number(field.at(-1)))) continue
        try {
          if (counted(contentOf(decode(withValue(answer, field, odd)))) < counted(whole))
            hidden.add(`${field.join(".")}: fewer`)
        } catch {
          hidden.add(`${field.join(".")}: ${JSON.stringify(odd)}`)
        }
      }
    }
  }
  expect([...hidden]).toEqual([])
})
