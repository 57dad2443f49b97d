import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { composerDrafts } from "../../outbox/drafts/composerDrafts"
import { withDraftBack } from "../../outbox/drafts/draftChanges"
import { files } from "../../platform/storage/files/files"
import { stewardDraftKey } from "./stewardDraft"

// Earlier versions kept what was written to stewards in a file of its own: a text for each computer and case, or "global",
// with a colon between them.

const FILE = "document/steward-drafts/drafts.json"

const EarlierDrafts = Schema.fromJsonString(Schema.Record(Schema.String, Schema.Unknown))

const read = async (): Promise<ReadonlyArray<readonly [string, unknown]> | null> => {
  const text = await files.readText(FILE)
  if (text === null) return null
  return Object.entries(Option.getOrElse(Schema.decodeUnknownOption(EarlierDrafts)(text), () => ({})))
}

const keyOf = (name: string): string => {
  const colon = name.lastIndexOf(":")
  const projectId = name.slice(colon + 1)
  return stewardDraftKey(name.slice(0, colon), projectId === "global" ? null : projectId)
}

/** Moves the drafts of earlier versions into their fields. Does nothing once they have been moved. */
export const takeEarlierDrafts = async (): Promise<void> => {
  const earlier = await read()
  if (earlier === null) return
  await composerDrafts.ensureLoaded()
  for (const [name, text] of earlier) {
    if (typeof text !== "string") continue
    composerDrafts.change((drafts) => withDraftBack(drafts, keyOf(name), { text, attachments: [] }))
  }
  await composerDrafts.flush()
  await files.remove(FILE)
}

/** Deletes a removed computer's drafts from the old file, in case `takeEarlierDrafts` has not run since the update. */
export const forgetEarlierDrafts = async (environmentId: EnvironmentId): Promise<void> => {
  const earlier = await read()
  const others = earlier?.filter(([name]) => !name.startsWith(`${environmentId}:`))
  if (others !== undefined) await files.write(FILE, JSON.stringify(Object.fromEntries(others)))
}
