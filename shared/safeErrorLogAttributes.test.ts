import { expect, it } from "vitest"
import { safeErrorLogAttributes } from "./safeErrorLogAttributes.ts"

const errorWith = (fields: object) => Object.assign(new Error("张三的案件 token=abc"), { stack: "" }, fields)

it.each([
  ["null", null, { errorType: "null" }],
  ["a function", () => {}, { errorType: "primitive" }],
  [
    "a tagged failure",
    { _tag: "LoadFailure", message: "张三" },
    { errorType: "object", errorTag: "LoadFailure" }
  ],
  ["a tag that could be text", { _tag: "客户 张三" }, { errorType: "object" }],
  ["a name that could be text", errorWith({ name: "Error: 张三" }), { errorType: "error" }],
  [
    "a trace id behind two causes",
    errorWith({ cause: { cause: { traceId: "t-1" } } }),
    { errorType: "error", errorName: "Error", traceId: "t-1" }
  ],
  [
    "frames without what their addresses carry",
    errorWith({
      stack:
        "Error: 张三\n    at f (https://u:p@host:81/a.js?ticket=1#x)\r\ng@http://host/b.js:1:2\nh@http://host/pair#token=1\nmore 张三"
    }),
    {
      errorType: "error",
      errorName: "Error",
      stack: "    at f (https://host:81/a.js)\ng@http://host/b.js:1:2\nh@http://host/pair"
    }
  ]
])("tells of %s no more than a log may hold", (_, value, expected) => {
  expect(safeErrorLogAttributes(value)).toEqual(expected)
})

it("survives a cause that is its own cause, and getters that throw", () => {
  const error: Record<string, unknown> = {
    get traceId() {
      throw new Error("no")
    }
  }
  error["cause"] = error
  expect(safeErrorLogAttributes(error)).toEqual({ errorType: "object" })
})
