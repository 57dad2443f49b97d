import { EnvironmentId, type ProjectId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import type { SecureRandom } from "effect/crypto/SecureRandom"
import type * as Effect from "effect/Effect"
import * as Atom from "effect/reactivity/Atom"
import type { EnvironmentSupervisor } from "../../connection/supervisor.ts"
import type { RequestSuccess } from "../../rpc/environmentRpc.ts"
import { createAtomCommandScheduler } from "../commandScheduler.ts"
import {
  type ConnectionRuntime,
  createEnvironmentCommand,
  createEnvironmentRpcCommand,
  createEnvironmentRpcQueryAtomFamily,
  type EnvironmentInput
} from "../environmentCells.ts"
import { createProject, deleteProject, updateProject } from "../orchestrationCommands.ts"

interface ProjectFileRef {
  readonly environmentId: EnvironmentId
  readonly cwd: string
  readonly relativePath: string
}

const fileKey = ({ cwd, environmentId, relativePath }: ProjectFileRef) =>
  JSON.stringify([environmentId, cwd, relativePath])

/** The cases on a computer, and the files in their folders. */
export const createProjectEnvironmentAtoms = <R, ER>(runtime: ConnectionRuntime<R | SecureRandom, ER>) => {
  const projects = createAtomCommandScheduler()
  const command = <Input extends { readonly projectId: ProjectId }, A, E>(
    verb: string,
    execute: (input: Input) => Effect.Effect<A, E, SecureRandom | EnvironmentSupervisor>
  ) =>
    createEnvironmentCommand(runtime, {
      label: `environment-data:commands:project:${verb}`,
      scheduler: projects,
      concurrency: {
        mode: "serial",
        key: ({ environmentId, input }: EnvironmentInput<Input>) =>
          JSON.stringify([environmentId, input.projectId])
      },
      execute
    })
  /** A file as the user has changed it, shown until the computer has the change. */
  const optimisticFiles = Atom.family((key: string) =>
    Atom.make<RequestSuccess<typeof WS_METHODS.projectsReadFile> | null>(null).pipe(
      Atom.withLabel(`environment-data:projects:optimistic-file:${key}`)
    )
  )
  return {
    searchEntries: createEnvironmentRpcQueryAtomFamily(runtime, {
      label: "environment-data:projects:search-entries",
      tag: WS_METHODS.projectsSearchEntries,
      staleTimeMs: 15_000
    }),
    listEntries: createEnvironmentRpcQueryAtomFamily(runtime, {
      label: "environment-data:projects:list-entries",
      tag: WS_METHODS.projectsListEntries
    }),
    readFile: createEnvironmentRpcQueryAtomFamily(runtime, {
      label: "environment-data:projects:read-file",
      tag: WS_METHODS.projectsReadFile
    }),
    optimisticFile: (file: ProjectFileRef) => optimisticFiles(fileKey(file)),
    create: command("create", createProject),
    update: command("update", updateProject),
    delete: command("delete", deleteProject),
    writeFile: createEnvironmentRpcCommand(runtime, {
      label: "environment-data:projects:write-file",
      tag: WS_METHODS.projectsWriteFile,
      concurrency: {
        mode: "serial",
        key: ({ environmentId, input }) => fileKey({ environmentId, ...input })
      }
    })
  }
}
