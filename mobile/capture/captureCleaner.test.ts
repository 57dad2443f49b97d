import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { expect, it } from "vitest"
import { files } from "../platform/storage/files/files"
import captureCleaner from "./captureCleaner"
import { getQueuedNotes } from "./notes/queuedNotes"

it("keeps what was spoken for a computer that is removed: for any other, and for the lawyer what is of a case", async () => {
  for (const [id, environmentId, projectId] of [
    ["of a case", "office", "case"],
    ["of none", "office", null],
    ["for another", "home", "case"]
  ]) {
    const note = {
      id,
      environmentId,
      projectId,
      text: "说过的话",
      recordedAt: "now",
      durationMs: 1
    }
    await files.write(`document/capture-outbox/${id}.json`, JSON.stringify(note))
  }
  await Effect.runPromise(captureCleaner(EnvironmentId.make("office")))
  const places = getQueuedNotes().map(({ environmentId, id, problem, projectId, text }) => [
    id,
    environmentId,
    projectId,
    text,
    problem !== null
  ])
  expect(places.toSorted()).toEqual([
    ["for another", "home", "case", "说过的话", false],
    ["of a case", "office", "case", "说过的话", true],
    ["of none", null, null, "说过的话", false]
  ])
})
