import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import { describe, expect, it } from "vitest"
import { ExecutionEnvironmentCapabilities, ExecutionEnvironmentDescriptor } from "./environmentDescriptor.ts"

const decoded = (schema: Schema.ConstraintDecoder<unknown>, value: unknown) =>
  Result.getOrElse(Schema.decodeUnknownResult(schema)(value), (error) => error._tag)

const transfer = {
  version: 1,
  chunkBytes: 1,
  maxUploadBytes: 2,
  maxAttachmentsPerMessage: 3,
  acceptedExtensions: []
}

/** All that the product adds, but for the one that is a plain flag. */
const productFeatures = Object.keys(ExecutionEnvironmentCapabilities.fields).filter(
  (key) => key.startsWith("veskora") && key !== "veskoraDeviceRegister"
)
const threadActions = { version: 1, rename: true, addToProject: true, retry: true }

describe("what a computer says it can do", () => {
  it.each([
    ["nothing", {}, { repositoryIdentity: false }],
    [
      "every feature in a form of later years",
      Object.fromEntries(productFeatures.map((key) => [key, { version: "later" }])),
      {}
    ],
    [
      "conversations that it does not delete",
      { veskoraThreadActions: threadActions },
      { veskoraThreadActions: threadActions }
    ],
    ["a limit that makes no sense", { veskoraAttachmentTransfer: { ...transfer, chunkBytes: 0 } }, {}],
    [
      "a version that clients compare",
      { veskoraAssistant: { version: 3, actions: false }, veskoraWorkbench: { version: 0 } },
      { veskoraAssistant: { version: 3, actions: false }, veskoraWorkbench: { version: 0 } }
    ],
    ["the method in place of the capability", { serverSelfUpdate: "desktop-app" }, "SchemaError"],
    ["a flag as text", { threadSnooze: "true" }, "SchemaError"],
    ["a file limit below 1", { fileAttachments: { maxUploadBytes: 0 } }, "SchemaError"]
  ] as const)("%s", (_, value, expected) => {
    expect(decoded(ExecutionEnvironmentCapabilities, value)).toEqual(
      typeof expected === "string" ? expected : { repositoryIdentity: false, ...expected }
    )
  })
})

it("reads the descriptor of a newer computer, with the features it does not know switched off", () => {
  expect(
    decoded(ExecutionEnvironmentDescriptor, {
      environmentId: " e1 ",
      label: "办公室",
      platform: { os: "linux", arch: "arm64", machine: "watch", cores: 8 },
      serverVersion: "9.0.0",
      capabilities: {
        repositoryIdentity: true,
        veskoraAttachmentTransfer: { ...transfer, version: 2 },
        veskoraCaseFileTransfer: { version: 1, chunkBytes: 5, maxFileBytes: 6 },
        veskoraTimeTravel: { version: 1 }
      },
      motto: "x"
    })
  ).toEqual({
    environmentId: "e1",
    label: "办公室",
    platform: { os: "linux", arch: "arm64" },
    serverVersion: "9.0.0",
    capabilities: {
      repositoryIdentity: true,
      veskoraCaseFileTransfer: { version: 1, chunkBytes: 5, maxFileBytes: 6 }
    }
  })
})
