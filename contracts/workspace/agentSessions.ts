import * as Schema from "effect/Schema"
import { ProjectId } from "../identifiers.ts"
import { ProviderInstanceId } from "../providers/providerInstances.ts"
import { IsoDateTime, NonNegativeInt, OpaqueFailure, TrimmedNonEmptyString } from "../schema.ts"

/** The outside tools whose conversations can be found on a computer and taken over. */
export const AgentSessionSource = Schema.Literals(["claudeAgent", "codex"])
export type AgentSessionSource = typeof AgentSessionSource.Type

/** A session's file, with what the file system says of it. */
export const AgentSessionImportSource = Schema.Struct({
  provider: AgentSessionSource,
  providerInstanceId: ProviderInstanceId,
  providerSessionId: TrimmedNonEmptyString,
  filePath: TrimmedNonEmptyString,
  size: NonNegativeInt,
  mtimeMs: Schema.NullOr(Schema.Finite),
  device: Schema.Finite,
  inode: Schema.NullOr(Schema.Finite),
  birthtimeMs: Schema.NullOr(Schema.Finite)
})
export type AgentSessionImportSource = typeof AgentSessionImportSource.Type

export const AgentSessionScanInput = Schema.Struct({})
export type AgentSessionScanInput = typeof AgentSessionScanInput.Type

export const AgentSessionProjectGit = Schema.Struct({
  remoteKey: Schema.NullOr(Schema.String),
  repository: Schema.NullOr(Schema.String)
})
export type AgentSessionProjectGit = typeof AgentSessionProjectGit.Type

/** A folder in which outside tools have held conversations. */
export const AgentSessionProjectCandidate = Schema.Struct({
  path: TrimmedNonEmptyString,
  title: TrimmedNonEmptyString,
  projectId: Schema.optionalKey(ProjectId),
  sources: Schema.Array(AgentSessionSource),
  threadCount: NonNegativeInt,
  lastActiveAt: Schema.NullOr(IsoDateTime),
  alreadyImported: Schema.Boolean,
  git: Schema.optionalKey(Schema.NullOr(AgentSessionProjectGit))
})
export type AgentSessionProjectCandidate = typeof AgentSessionProjectCandidate.Type

export const AgentSessionScanResult = Schema.Struct({
  candidates: Schema.Array(AgentSessionProjectCandidate),
  scannedAt: IsoDateTime,
  truncated: Schema.optionalKey(Schema.Boolean)
})
export type AgentSessionScanResult = typeof AgentSessionScanResult.Type

export const AgentSessionImportInput = Schema.Struct({
  projectId: ProjectId,
  /** The folder that the scan reported: the import fails when the project has moved since. */
  expectedWorkspaceRoot: Schema.optionalKey(TrimmedNonEmptyString)
})
export type AgentSessionImportInput = typeof AgentSessionImportInput.Type

export const AgentSessionImportResult = Schema.Struct({
  importedCount: NonNegativeInt,
  skippedCount: NonNegativeInt
})
export type AgentSessionImportResult = typeof AgentSessionImportResult.Type

export class AgentSessionImportProjectNotFoundError extends Schema.TaggedError<AgentSessionImportProjectNotFoundError>()(
  "AgentSessionImportProjectNotFoundError",
  { projectId: ProjectId }
) {
  override get message() {
    return `Project '${this.projectId}' does not exist.`
  }
}

export class AgentSessionImportProjectChangedError extends Schema.TaggedError<AgentSessionImportProjectChangedError>()(
  "AgentSessionImportProjectChangedError",
  { projectId: ProjectId }
) {
  override get message() {
    return `Project '${this.projectId}' changed directories. Scan for projects again before importing history.`
  }
}

export class AgentSessionScanError extends Schema.TaggedError<AgentSessionScanError>()(
  "AgentSessionScanError",
  { operation: Schema.Literals(["read-settings", "read-projects"]), cause: OpaqueFailure }
) {
  override get message() {
    return `Failed to scan agent sessions during ${this.operation}.`
  }
}

/** Whether a message came with an import. No turn of the program's own has made it. */
export const isImportedAgentSessionMessageId = (messageId: string): boolean => messageId.startsWith("import:")
