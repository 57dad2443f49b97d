import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"

const CITED: ReadonlySet<string | undefined> = new Set(["source_file", "attachment"])

/** How many files a conversation rests on: those that the user sent, and those that answers cite. */
export const threadMaterialCount = (
  messages: ReadonlyArray<Pick<OrchestrationMessage, "attachments" | "role" | "veskora">>
): number =>
  new Set(
    messages.flatMap(({ attachments = [], role, veskora }) => [
      ...(role === "user" ? attachments.map(({ id }) => `attachment:${id}`) : []),
      ...(veskora?.citations ?? [])
        .filter(({ kind }) => CITED.has(kind))
        .map(({ sourceId }) => `source:${sourceId}`)
    ])
  ).size
