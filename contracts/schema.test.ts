import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import { describe, expect, it } from "vitest"
import { ThreadId } from "./identifiers.ts"
import {
  ForwardCompatibleArray,
  ForwardCompatibleNullable,
  ForwardCompatibleOptional,
  PortSchema,
  Tree,
  TrimmedNonEmptyString,
  TrimmedString,
  withDefault
} from "./schema.ts"

const decoded = (schema: Schema.ConstraintDecoder<unknown>, value: unknown) =>
  Result.getOrElse(Schema.decodeUnknownResult(schema)(value), (error) => error._tag)

const Mode = Schema.Literals(["a", "b"])
const Item = Schema.Struct({ id: TrimmedNonEmptyString })

describe("what is read from the wire", () => {
  it.each([
    ["white space of every kind goes", TrimmedString, " \t\u3000\ufeffa b\u00a0\n", "a b"],
    ["an ideographic space is blank", ThreadId, "\u3000", "SchemaError"],
    ["port 0", PortSchema, 0, "SchemaError"],
    ["an undeclared key is ignored", Item, { id: "x", more: 1 }, { id: "x" }],
    ["absent gives the default", Schema.Struct({ m: withDefault(Mode, "a") }), {}, { m: "a" }],
    ["null is no absence", Schema.Struct({ m: withDefault(Mode, "a") }), { m: null }, "SchemaError"],
    [
      "optional: an unknown value is absent",
      Schema.Struct({ m: ForwardCompatibleOptional(Mode) }),
      { m: "c" },
      {}
    ],
    ["optional: null is absent", Schema.Struct({ m: ForwardCompatibleOptional(Mode) }), { m: null }, {}],
    ["optional: absent stays absent", Schema.Struct({ m: ForwardCompatibleOptional(Mode) }), {}, {}],
    [
      "nullable: an unknown value is null",
      Schema.Struct({ m: ForwardCompatibleNullable(Mode) }),
      { m: "c" },
      { m: null }
    ],
    [
      "nullable: the key is required",
      Schema.Struct({ m: ForwardCompatibleNullable(Mode) }),
      {},
      "SchemaError"
    ],
    [
      "nullable with a default",
      Schema.Struct({ m: withDefault(ForwardCompatibleNullable(Mode), null) }),
      {},
      { m: null }
    ],
    [
      "list: bad items go",
      ForwardCompatibleArray(Item),
      [{ id: " x " }, 1, { id: "" }, { id: "y" }],
      [{ id: "x" }, { id: "y" }]
    ],
    ["list: an object is no list", ForwardCompatibleArray(Item), {}, "SchemaError"],
    [
      "list: limits count what remains",
      ForwardCompatibleArray(Item).check(Schema.isMaxLength(1)),
      [{ id: "x" }, 1],
      [{ id: "x" }]
    ],
    [
      "optional list: no list is absent",
      Schema.Struct({ m: ForwardCompatibleOptional(ForwardCompatibleArray(Item)) }),
      { m: 1 },
      {}
    ]
  ] as const)("%s", (_, schema: Schema.Codec<unknown, unknown>, value, expected) => {
    expect(decoded(schema, value)).toEqual(expected)
    // A socket reads with the codec that is made of it for JSON.
    expect(decoded(Schema.toCodecJson(schema), value)).toEqual(expected)
  })

  it("refuses a tree that would overflow the stack", () => {
    interface Node {
      readonly children: ReadonlyArray<Node>
    }
    const Node: Schema.Codec<Node> = Schema.Struct({ children: Schema.Array(Schema.suspend(() => Node)) })
    let deep: Node = { children: [] }
    for (let depth = 0; depth < 100_000; depth++) deep = { children: [deep] }
    expect(decoded(Tree(Node), deep)).toBe("SchemaError")
    expect(Result.isFailure(Schema.encodeResult(Tree(Node))(deep))).toBe(true)
    expect(decoded(Tree(Node), { children: [{ children: [] }] })).toEqual({ children: [{ children: [] }] })
  })
})

describe("what is written to the wire", () => {
  it("trims text made in memory, and drops what was absent", () => {
    const Wire = Schema.Struct({
      id: TrimmedString,
      m: ForwardCompatibleOptional(Mode),
      list: ForwardCompatibleArray(Item)
    })
    expect(Schema.encodeSync(Wire)({ id: " x ", list: [{ id: " y " }] })).toEqual({
      id: "x",
      list: [{ id: "y" }]
    })
  })

  it("refuses to make an identifier of blanks", () => {
    expect(() => ThreadId.make("  ")).toThrow()
  })
})
