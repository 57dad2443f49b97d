import { VeskoraCaptureNoteResult } from "@quarnix/contracts/product/captureMethods"
import * as Schema from "effect/Schema"
import { randomUUID } from "node:crypto"
import { isNamedIn } from "../cases/isNamedIn.ts"
import type { Computer } from "../computer.ts"
import { WORKBENCH } from "../orchestration/seedConversations.ts"
import { Steward } from "../steward/steward.ts"
import { layIntoCase, type SpokenText } from "./layIntoCase.ts"

const Filed = Schema.Record(Schema.String, VeskoraCaptureNoteResult)

interface SpokenNote extends SpokenText {
  readonly commandId: string
  readonly projectId: string | null
}

const MOST_CANDIDATES = 3

/** The steward shows the note with a few cases to choose from. */
const askWhere = (computer: Computer, { recordedAt, text }: SpokenText): VeskoraCaptureNoteResult => {
  const cardId = randomUUID()
  const projects = [...computer.orchestration.projects.values()].filter(({ id }) => id !== WORKBENCH)
  new Steward(computer).bring({
    id: cardId,
    version: 1,
    status: "pending",
    class: "confirm",
    kind: "note_file",
    headline: [{ text: "把这条随记归到案子里" }],
    createdAt: new Date().toISOString(),
    payload: {
      text,
      recordedAt,
      candidateSource: "recent",
      candidates: projects
        .slice(0, MOST_CANDIDATES)
        .map(({ id, title }) => ({ projectId: id, title, reason: "最近打开过" }))
    }
  })
  return { outcome: "pending", cardId }
}

/** Files a note, once however often it is sent. Null for a case that is gone. */
export const fileNote = (computer: Computer, note: SpokenNote): VeskoraCaptureNoteResult | null => {
  const { documents, orchestration } = computer
  const { commandId, projectId, text } = note
  const filed = documents.readOr("filed-notes", Filed, (): typeof Filed.Type => ({}))
  const known = filed[commandId]
  if (known !== undefined) return known
  const projects = [...orchestration.projects.values()]
  const project = projects.find(projectId === null ? isNamedIn(text) : ({ id }) => id === projectId)
  if (project === undefined && projectId !== null) return null
  const result: VeskoraCaptureNoteResult =
    project === undefined
      ? askWhere(computer, note)
      : {
          outcome: "filed",
          projectId: project.id,
          projectTitle: project.title,
          artifactId: layIntoCase(computer, project.id, note),
          cardId: null
        }
  documents.write("filed-notes", Filed, { ...filed, [commandId]: result })
  return result
}
