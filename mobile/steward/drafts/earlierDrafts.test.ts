import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { setComposerDraftText } from "../../outbox/drafts/draftOperations"
import { files } from "../../platform/storage/files/files"
import { forgetEarlierDrafts, takeEarlierDrafts } from "./earlierDrafts"
import { stewardDraftKey } from "./stewardDraft"

const written = (environmentId: string, projectId: string | null) =>
  getComposerDraftSnapshot(stewardDraftKey(environmentId, projectId)).text

it("what was written to a steward with an earlier version stands in its field once, and goes with its computer", async () => {
  const drafts = {
    "office:global": "查期限",
    "office:loan": "列证据",
    "home:global": "约见",
    "office:divorce": 7
  }
  await files.write("document/steward-drafts/drafts.json", JSON.stringify(drafts))
  await forgetEarlierDrafts(EnvironmentId.make("home"))
  await takeEarlierDrafts()
  expect([written("office", null), written("office", "loan"), written("home", null)]).toEqual([
    "查期限",
    "列证据",
    ""
  ])
  setComposerDraftText(stewardDraftKey("office", null), "")
  await takeEarlierDrafts()
  expect(written("office", null)).toBe("")
})
