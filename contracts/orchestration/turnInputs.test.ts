import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import { describe, expect, it } from "vitest"
import { ProviderInstanceId } from "../providers/providerInstances.ts"
import { SnapShotAccessibility, type SnapShotAccessibilityNode } from "./snapShotSource.ts"
import { ChatAttachment, ModelSelection, UserInputAttachments } from "./turnInputs.ts"

const decoded = (schema: Schema.ConstraintDecoder<unknown>, value: unknown) =>
  Result.getOrElse(Schema.decodeUnknownResult(schema)(value), (error) => error._tag)

const times = <A>(count: number, value: A): ReadonlyArray<A> => Array.from({ length: count }, () => value)

const image = { type: "image", id: "a", name: "a.png", mimeType: "IMAGE/png", sizeBytes: 0 }
const file = { type: "file", id: "a", name: "a.pdf", mimeType: "application/pdf", sizeBytes: 1 }

describe("what a turn carries", () => {
  it.each([
    [
      "the instance under its old name",
      ModelSelection,
      { provider: "codex", model: " m " },
      { instanceId: "codex", model: "m" }
    ],
    [
      "both names of the instance",
      ModelSelection,
      { provider: "codex", instanceId: "work", model: "m" },
      { instanceId: "work", model: "m" }
    ],
    [
      "a null instance beside the old name",
      ModelSelection,
      { provider: "codex", instanceId: null, model: "m" },
      "SchemaError"
    ],
    ["an empty image", ChatAttachment, image, image],
    ["an image one byte too large", ChatAttachment, { ...image, sizeBytes: 10_485_761 }, "SchemaError"],
    ["an image that is none", ChatAttachment, { ...image, mimeType: "application/pdf" }, "SchemaError"],
    ["an empty file", ChatAttachment, { ...file, sizeBytes: 0 }, "SchemaError"],
    [
      "a type of a newer peer",
      ChatAttachment,
      { ...file, type: "Image", sizeBytes: 60_000_000 },
      { ...file, type: "Image", sizeBytes: 60_000_000 }
    ],
    ["an id that would leave its folder", ChatAttachment, { ...file, id: "../a" }, "SchemaError"],
    ["8 attachments for a question", UserInputAttachments, { q: times(8, file) }, { q: times(8, file) }],
    ["9 attachments for a question", UserInputAttachments, { q: times(9, file) }, "SchemaError"],
    [
      "an unknown attachment for a question",
      UserInputAttachments,
      { q: [{ ...file, type: "audio" }] },
      "SchemaError"
    ]
  ] as const)("%s", (_, schema, value, expected) => {
    expect(decoded(schema, value)).toEqual(expected)
  })

  it("writes a model selection under the names in use", () => {
    const selection = { instanceId: ProviderInstanceId.make("codex"), model: "m" }
    expect(Schema.encodeSync(ModelSelection)(selection)).toEqual(selection)
  })
})

const leaf: SnapShotAccessibilityNode = { role: "text", bounds: null, children: [] }
const window = (root: SnapShotAccessibilityNode) => ({
  format: "element-tree",
  coordinateSpace: "captured-image",
  imageSize: { width: 1, height: 1 },
  truncated: false,
  root
})

const failure = (root: SnapShotAccessibilityNode) =>
  Result.match(Schema.decodeUnknownResult(SnapShotAccessibility)(window(root)), {
    onFailure: (error) => error.message,
    onSuccess: () => "read"
  })

it("lets the tree of a captured window hold 10,000 elements and 32,000 characters", () => {
  const tooMany = { ...leaf, children: times(10, { ...leaf, children: times(999, leaf) }) }
  expect(failure(tooMany)).toContain("Accessibility trees must not exceed 10000 nodes.")
  expect(failure({ ...leaf, children: times(9_999, leaf) })).toContain(
    "Accessibility trees must not exceed 32000 serialized characters."
  )

  const wide = { ...leaf, children: times(4, { ...leaf, value: "v".repeat(7_900) }) }
  const spare = 32_000 - JSON.stringify(window(wide)).length
  expect(failure({ ...wide, role: leaf.role + "r".repeat(spare) })).toBe("read")
  expect(failure({ ...wide, role: leaf.role + "r".repeat(spare + 1) })).toContain("32000 serialized")

  let deep = leaf
  for (let depth = 0; depth < 400; depth++) deep = { ...leaf, children: [deep] }
  expect(failure(deep)).toBe("read")
})
