import * as Cause from "effect/Cause"
import * as Schema from "effect/Schema"
import * as SchemaGetter from "effect/SchemaGetter"
import { expect, it } from "vitest"
import { decodeJsonResult } from "./lenientJson.ts"
import { formatSchemaError } from "./schemaErrorText.ts"

const { Literal, Number, String, Struct, Union } = Schema

const Locked = String.pipe(
  Schema.decodeTo(String, { decode: SchemaGetter.forbidden(() => ""), encode: SchemaGetter.passthrough() })
)

// One for each kind of issue, as the library makes it.
it.each<[string, Schema.Codec<unknown, unknown>, unknown, string]>([
  ["a missing key", Struct({ a: Struct({ b: String }) }), { a: {} }, 'Missing key\n  at ["a"]["b"]'],
  ["a wrong type in a list", Schema.Array(String), ["", 1], "Invalid type\n  at [1]"],
  ["a value out of bounds", Number.check(Schema.isGreaterThan(3)), 1, "Invalid value"],
  [
    "a text that is no date",
    Struct({ a: Schema.DateTimeUtcFromString }),
    { a: "" },
    'Invalid value\n  at ["a"]'
  ],
  ["an unknown key", Struct({ a: String }), { a: "", b: 1 }, 'Unexpected key\n  at ["b"]'],
  ["a value of no member", Union([String, Number]), true, "Invalid value"],
  [
    "a value of one member but for a part",
    Union([Struct({ kind: Literal("a"), n: Number }), Struct({ kind: Literal("b") })]),
    { kind: "a", n: "" },
    'Invalid type\n  at ["n"]'
  ],
  [
    "a value of two members",
    Union([Struct({ a: String }), Struct({ a: Schema.Unknown })], { mode: "oneOf" }),
    { a: "" },
    "Expected exactly one schema member to match"
  ],
  ["what may not be read", Locked, "", "Forbidden operation"]
])("tells of %s", (_, schema, value, text) => {
  const read = Schema.decodeUnknownExit(schema, { onExcessProperty: "error" })(value)
  expect(read._tag === "Failure" && formatSchemaError(read.cause)).toBe(text)
})

const keys = (count: number, name: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => name(index))
const requires = (names: ReadonlyArray<string>) =>
  Struct(Object.fromEntries(names.map((name) => [name, String])))
const textFor = (names: ReadonlyArray<string>) => {
  const read = decodeJsonResult(requires(names))("{}")
  return read._tag === "Failure" ? formatSchemaError(read.cause) : ""
}

it("lists the first eight and counts the rest", () => {
  const lines = textFor(keys(10, (index) => `key${index}`)).split("\n")
  expect(lines).toHaveLength(17)
  expect(lines.at(-1)).toBe("... and 2 more issue(s)")
})

it("stays short whatever the keys are called", () => {
  expect(textFor(["k".repeat(65)])).toBe(`Missing key\n  at ["${"k".repeat(61)}..."]`)
  const path = keys(20, () => '"'.repeat(64))
  const schema = path.reduceRight<Schema.Codec<unknown, unknown>>(
    (inner, key) => Struct({ [key]: inner }),
    requires(["last"])
  )
  const value = path.reduceRight<unknown>((inner, key) => ({ [key]: inner }), {})
  const read = Schema.decodeUnknownExit(schema)(value)
  const text = read._tag === "Failure" ? formatSchemaError(read.cause) : ""
  expect(text).toHaveLength(2048)
})

it("counts what was no matter of the document", () => {
  expect(formatSchemaError(Cause.die("broken"))).toBe(
    "Schema validation failed (failureCount=0, defectCount=1, interruptionCount=0)."
  )
})
