import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import { expect, it, vi } from "vitest"
import { files } from "../../platform/storage/files/files"
import { composerDrafts, getComposerDraftSnapshot } from "./composerDrafts"
import { appendComposerDraftAttachments, replaceComposerDraftAttachments } from "./draftOperations"
import { decodePersistedComposerState } from "./draftsDocument"
import { beginQuestionIn } from "./questions"
import {
  appendComposerDraftText,
  restoreComposerDraftSnapshot,
  setStickyComposerModelSelection
} from "./wholeDrafts"

const KEY = "office:thread"
const onDisk = async () =>
  decodePersistedComposerState((await files.readText("document/composer-drafts/drafts.json")) ?? "", 0)

it("takes a draft back to how it was, on the disk too, and a task's to its case", async () => {
  appendComposerDraftText(KEY, "请核对")
  const before = getComposerDraftSnapshot(KEY)
  appendComposerDraftText(KEY, "利息")
  expect(getComposerDraftSnapshot(KEY).text).toBe("请核对利息")
  await restoreComposerDraftSnapshot(KEY, before)
  expect((await onDisk()).drafts[KEY]).toEqual(before)

  const task = beginQuestionIn({
    environmentId: EnvironmentId.make("office"),
    projectId: ProjectId.make("loan")
  })
  const opened = getComposerDraftSnapshot(task)
  appendComposerDraftText(task, "查时效")
  await restoreComposerDraftSnapshot(task, opened)
  expect(getComposerDraftSnapshot(task)).toEqual(opened)
})

it("deletes the files that are not among the new ones", async () => {
  const file = (id: string) => ({
    id,
    type: "file" as const,
    name: `${id}.pdf`,
    mimeType: "application/pdf",
    sizeBytes: 1,
    fileUri: `document/composer-attachments/${id}`
  })
  const isThere = async (id: string) => (await files.info(`document/composer-attachments/${id}`)) !== null
  for (const id of ["a", "b"]) await files.write(`document/composer-attachments/${id}`, id)
  appendComposerDraftAttachments(KEY, [file("a"), file("b")])
  replaceComposerDraftAttachments(KEY, [file("b")])
  await vi.waitFor(async () => expect(await isThere("a")).toBe(false))
  expect(await isThere("b")).toBe(true)
})

it("remembers the model that the next task begins with, and that there is none any more", async () => {
  const chosen = { instanceId: ProviderInstanceId.make("codex"), model: "m" }
  await setStickyComposerModelSelection(chosen)
  expect((await onDisk()).stickyModelSelection).toEqual(chosen)
  await setStickyComposerModelSelection(null)
  await composerDrafts.flush()
  expect((await onDisk()).stickyModelSelection).toBeNull()
})
