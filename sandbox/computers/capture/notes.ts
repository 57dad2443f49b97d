import { VeskoraCaptureNoteResult } from "@quarnix/contracts/product/captureMethods"
import type { OrchestrationProjectShell } from "@quarnix/contracts/orchestration/projects"
import * as Schema from "effect/Schema"
import { randomUUID } from "node:crypto"
import type { Computer } from "../computer.ts"
import { WORKBENCH } from "../orchestration/seedConversations.ts"
import { Steward } from "../steward/steward.ts"

const Filed = Schema.Record(Schema.String, VeskoraCaptureNoteResult)

interface SpokenNote {
  readonly commandId: string
  readonly text: string
  readonly projectId: string | null
  readonly recordedAt: string
}

/** Whoever speaks of a case names a party, and the title begins with one. */
const isNamedIn = (text: string) => (project: { readonly title: string }) =>
  text.includes(project.title.split(/[与诉]/, 1)[0]!)

const layIntoCase = (
  { caseFolders }: Computer,
  { id: projectId, title: projectTitle, workspaceRoot }: OrchestrationProjectShell,
  { commandId, recordedAt, text }: Omit<SpokenNote, "projectId">
): VeskoraCaptureNoteResult => {
  const artifactId = `随记/${recordedAt.replace("T", " ").replace(":", "点")}分 ${commandId.slice(0, 4)}.md`
  caseFolders.write(workspaceRoot, artifactId, text)
  return { outcome: "filed", projectId, projectTitle, artifactId, cardId: null }
}

const MOST_CANDIDATES = 3

/** The steward shows the note with a few cases to choose from. */
const askWhere = (
  computer: Computer,
  { recordedAt, text }: Pick<SpokenNote, "recordedAt" | "text">
): VeskoraCaptureNoteResult => {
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
  const { commandId, projectId, recordedAt, text } = note
  const filed = documents.readOr("filed-notes", Filed, (): typeof Filed.Type => ({}))
  const known = filed[commandId]
  if (known !== undefined) return known
  const projects = [...orchestration.projects.values()]
  const project = projects.find(projectId === null ? isNamedIn(text) : ({ id }) => id === projectId)
  if (project === undefined && projectId !== null) return null
  const result =
    project === undefined
      ? askWhere(computer, { text, recordedAt })
      : layIntoCase(computer, project, { commandId, text, recordedAt })
  documents.write("filed-notes", Filed, { ...filed, [commandId]: result })
  return result
}
