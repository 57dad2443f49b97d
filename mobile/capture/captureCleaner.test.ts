import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { expect, it } from "vitest"
import { files } from "../platform/storage/files/files"
import captureCleaner from "./captureCleaner"
import { getQueuedNotes } from "./notes/queuedNotes"

it("keeps what was spoken for a computer that is removed, for any other", async () => {
  for (const id of ["office", "home"]) {
    const note = {
      id,
      environmentId: id,
      projectId: "case",
      text: "说过的话",
      recordedAt: "now",
      durationMs: 1
    }
    await files.write(`document/capture-outbox/${id}.json`, JSON.stringify(note))
  }
  await Effect.runPromise(captureCleaner(EnvironmentId.make("office")))
  const places = getQueuedNotes().map(({ environmentId, id, projectId, text }) => [
    id,
    environmentId,
    projectId,
    text
  ])
  expect(places.toSorted()).toEqual([
    ["home", "home", "case", "说过的话"],
    ["office", null, null, "说过的话"]
  ])
})
