import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import type { ComposerDraft } from "../../outbox/drafts/composerDraft"
import { composerDraftEnvironmentId } from "../../outbox/drafts/draftKeys"
import { stewardDraftKey, withoutSent } from "./stewardDraft"

const file = (id: string) => ({
  id,
  type: "file" as const,
  name: "借条.pdf",
  mimeType: "application/pdf",
  sizeBytes: 1,
  fileUri: id
})

const draft = (text: string, ...files: ReadonlyArray<string>): ComposerDraft => ({
  text,
  attachments: files.map(file)
})

const SENT = draft("查期限", "a")

it.each([
  ["nothing since", draft("查期限", "a"), undefined],
  ["a full stop, which the keyboard adds late", draft("查期限。", "a"), undefined],
  ["a sentence more", draft("查期限\n还有保全", "a"), draft("查期限\n还有保全")],
  ["another text", draft("算了", "a"), draft("算了")],
  ["another file", draft("查期限", "a", "b"), draft("", "b")]
])("what stays after a draft was sent: %s", (_, now, left) =>
  expect(withoutSent({ key: now }, "key", SENT)["key"]).toEqual(left)
)

it.each([null, "周砚秋", "a:b", "global"])(
  "the files of a draft about %s go to its computer",
  (projectId) => {
    const key = stewardDraftKey("office:1", projectId)
    expect(composerDraftEnvironmentId(key, [])).toBe(EnvironmentId.make("office:1"))
    expect(projectId === null || key !== stewardDraftKey("office:1", null)).toBe(true)
  }
)
