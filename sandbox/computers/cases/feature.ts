import { CommandId, ProjectId } from "@quarnix/contracts/identifiers"
import { VeskoraCaseError, VeskoraCaseListEntry } from "@quarnix/contracts/product/caseMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import * as Schema from "effect/Schema"
import { randomUUID } from "node:crypto"
import * as path from "node:path"
import type { Computer } from "../computer.ts"
import type { ComputerFeature } from "../computerFeature.ts"
import { STEWARD_THREAD_SUFFIX } from "../orchestration/threadShell.ts"
import { Refused, refusing } from "../refusal.ts"
import { localDay, Workbench } from "../workbench/workbench.ts"
import { caseMaterials } from "./caseMaterials.ts"
import { caseOverview } from "./caseOverview.ts"
import { registerEntry } from "./caseRegister.ts"

const Register = Schema.Array(VeskoraCaseListEntry)

const ANOTHER_CASE = "another-case"

/** The case that can be renamed, deleted and made again on the console. */
const TENANCY = ProjectId.make("房屋租赁-溪午书店")

const answering = <A>(act: () => A) =>
  refusing(act, ({ message }) => new VeskoraCaseError({ reason: "not_found", message }))

/** What a computer says of one of its cases. */
const casesOf = (computer: Computer) => {
  const { caseFolders, faults, kind, orchestration } = computer
  const practices = new Map(kind.cases.map((practice) => [practice.key, practice]))
  const workbench = new Workbench(computer)

  const caseAt = (projectId: string) => {
    const asked = faults.isOn(ANOTHER_CASE)
      ? [...practices.keys()].find((key) => key !== projectId && orchestration.projects.has(key))
      : projectId
    const [project, practice] = [orchestration.projects.get(asked ?? ""), practices.get(asked ?? "")]
    if (project === undefined || practice === undefined) throw new Refused("这台电脑上没有这个案件。")
    return { project, practice }
  }
  const materials = (projectId: string) => caseMaterials(caseFolders, caseAt(projectId).project)

  return {
    materials,
    /** What `make` returns for each case that is still there, with the case's id. */
    *ofAll(make: (projectId: string) => object): Iterable<readonly [string, object]> {
      for (const key of practices.keys()) if (orchestration.projects.has(key)) yield [key, make(key)]
    },
    overview: (projectId: string) => {
      const listed = materials(projectId)
      const conversations = [...orchestration.threads.values()].filter(
        (thread) =>
          thread.projectId === projectId &&
          thread.archivedAt === null &&
          !thread.id.endsWith(STEWARD_THREAD_SUFFIX)
      )
      const counts = {
        materials: listed.documents.length + listed.materials.length,
        conversations: conversations.length
      }
      const known = { ...caseAt(projectId), workbench: workbench.snapshot(), counts }
      return caseOverview(known, localDay(Date.now()))
    }
  }
}

/** What the computer knows of its cases, beside their conversations. */
export const cases: ComputerFeature = {
  capabilities: { veskoraCase: { version: 1 } },
  start: (computer) => {
    const { documents, orchestration } = computer
    const known = casesOf(computer)
    return {
      publishedOfCases: {
        case_overview: () => known.ofAll(known.overview),
        case_materials: () => known.ofAll(known.materials)
      },
      switches: { [ANOTHER_CASE]: "问一个案件，答的是另一个" },
      texts: {
        tenancy: {
          label: "溪午书店案的案名（空着就没有这个案件）",
          read: () => orchestration.projects.get(TENANCY)?.title ?? "",
          write: (title) => {
            const command = { commandId: CommandId.make(randomUUID()), projectId: TENANCY }
            const isThere = orchestration.projects.has(TENANCY)
            if (title !== "" && isThere) computer.dispatch({ ...command, type: "project.meta.update", title })
            else if (title !== "") {
              const workspaceRoot = path.join(computer.caseFolders.root, TENANCY)
              const createdAt = new Date().toISOString()
              const made = { title, workspaceRoot, createWorkspaceRootIfMissing: true, createdAt }
              computer.dispatch({ ...command, ...made, type: "project.create" })
            } else if (isThere) computer.dispatch({ ...command, type: "project.delete", force: true })
          }
        }
      },
      methods: [
        {
          capability: "veskoraCase",
          reads: {
            [WS_METHODS.veskoraCaseList]: () =>
              Effect.sync(() => {
                const now = new Date()
                return {
                  generatedAt: now.toISOString(),
                  today: localDay(now.getTime()),
                  cases: documents
                    .readOr("cases", Register, () => [])
                    .flatMap((entry) => {
                      const project = orchestration.projects.get(entry.projectId)
                      return project === undefined ? [] : [{ ...entry, title: project.title }]
                    })
                }
              }),
            [WS_METHODS.veskoraCaseOverview]: ({ projectId }) =>
              answering(() => ({ ...known.overview(projectId), generatedAt: new Date().toISOString() })),
            [WS_METHODS.veskoraCaseMaterials]: ({ projectId }) =>
              answering(() => ({ ...known.materials(projectId), generatedAt: new Date().toISOString() }))
          }
        }
      ],
      seed: (practice) => documents.write("cases", Register, practice.map(registerEntry))
    }
  }
}
