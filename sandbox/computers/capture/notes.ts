import { VeskoraCaptureNoteResult } from "@quarnix/contracts/product/captureMethods"
import * as Schema from "effect/Schema"
import { randomUUID } from "node:crypto"
import type { Computer } from "../computer.ts"

const Filed = Schema.Record(Schema.String, VeskoraCaptureNoteResult)

export interface SpokenNote {
  readonly commandId: string
  readonly text: string
  readonly projectId: string | null
  readonly recordedAt: string
}

/** Whoever speaks of a case names a party, and the title begins with one. */
const isNamedIn = (text: string) => (project: { readonly title: string }) =>
  text.includes(project.title.split(/[与诉]/, 1)[0]!)

/** Lays a note into the folder of its case, once however often it is sent. Null for a case that is gone. */
export const fileNote = (
  { caseFolders, documents, orchestration }: Computer,
  { commandId, projectId, recordedAt, text }: SpokenNote
): VeskoraCaptureNoteResult | null => {
  const filed = documents.readOr("filed-notes", Filed, (): typeof Filed.Type => ({}))
  const known = filed[commandId]
  if (known !== undefined) return known
  const projects = [...orchestration.projects.values()]
  const project = projects.find(projectId === null ? isNamedIn(text) : ({ id }) => id === projectId)
  if (project === undefined && projectId !== null) return null
  const artifactId = `随记/${recordedAt.replace("T", " ").replace(":", "点")}分 ${commandId.slice(0, 4)}.md`
  if (project !== undefined) caseFolders.write(project.workspaceRoot, artifactId, text)
  const result: VeskoraCaptureNoteResult =
    project === undefined
      ? { outcome: "pending", cardId: randomUUID() }
      : {
          outcome: "filed",
          projectId: project.id,
          projectTitle: project.title,
          artifactId,
          cardId: null
        }
  documents.write("filed-notes", Filed, { ...filed, [commandId]: result })
  return result
}
