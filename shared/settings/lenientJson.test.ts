import * as Schema from "effect/Schema"
import { expect, it } from "vitest"
import { extractJsonObject, fromJsonStringPretty, fromLenientJson } from "./lenientJson.ts"
import { parsePersistedServerObservabilitySettings } from "./persistedObservability.ts"

const Lenient = fromLenientJson(Schema.Unknown)

it.each([
  ['{"a": 1, // one\n "b": [2, ], /* three\n lines */ }', { a: 1, b: [2] }],
  ['{"url": "https://a/*b*/", "text": "a, ]\\", }"}', { url: "https://a/*b*/", text: 'a, ]", }' }],
  ['{/* see https://a */ "a": 1, /* "b": 2, */ "c": 3}', { a: 1, c: 3 }],
  ['{"a": 1 /* never ends }', null],
  ['{"a": "never ends }', null]
])("reads %s", (text, expected) => {
  const read = Schema.decodeUnknownExit(Lenient)(text)
  expect(read._tag === "Success" ? read.value : null).toEqual(expected)
})

it("writes one line for programs, and many for people", () => {
  const value = { a: { b: [1] } }
  expect(Schema.encodeSync(Lenient)(value)).toBe('{"a":{"b":[1]}}')
  expect(Schema.encodeSync(fromJsonStringPretty(Schema.Unknown))(value)).toContain('\n  "a": {\n    "b": [')
})

it.each([
  ['结果如下：{"a": "}\\"}", "b": {}} 请查收 {}', '{"a": "}\\"}", "b": {}}'],
  ['好的 {"a": {"b": 1} ', '{"a": {"b": 1}'],
  ['{"a": "never ends }', '{"a": "never ends }'],
  ["  没有结果 ", "没有结果"]
])("finds the object in %s", (text, found) => {
  expect(extractJsonObject(text)).toBe(found)
})

it.each([
  [
    '{"observability": {"otlpTracesUrl": " http://traces ", "otlpMetricsUrl": " "}, } // mine',
    "http://traces"
  ],
  ['{"observability": {"otlpTracesUrl": "http://traces"}, "sidebarAutoSettleAfterDays": 500}', undefined],
  ["no settings", undefined]
])("a computer with the file %s reports to %s", (file, otlpTracesUrl) => {
  expect(parsePersistedServerObservabilitySettings(file)).toEqual({
    otlpTracesUrl,
    otlpMetricsUrl: undefined
  })
})
