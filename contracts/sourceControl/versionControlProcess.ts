import * as Schema from "effect/Schema"
import { NonNegativeInt, OpaqueFailure, OptionValue, TrimmedNonEmptyString, UtcDateTime } from "../schema.ts"

/** The tool behind a repository: Git, Jujutsu, or one that the computer does not know. */
export const VcsDriverKind = Schema.Literals(["git", "jj", "unknown"])
export type VcsDriverKind = typeof VcsDriverKind.Type

export const VcsFreshnessSource = Schema.Literals([
  "live-local",
  "cached-local",
  "cached-remote",
  "explicit-remote"
])
export type VcsFreshnessSource = typeof VcsFreshnessSource.Type

export const VcsFreshness = Schema.Struct({
  source: VcsFreshnessSource,
  observedAt: UtcDateTime,
  expiresAt: OptionValue(UtcDateTime)
})
export type VcsFreshness = typeof VcsFreshness.Type

export const VcsDriverCapabilities = Schema.Struct({
  kind: VcsDriverKind,
  supportsWorktrees: Schema.Boolean,
  supportsBookmarks: Schema.Boolean,
  supportsAtomicSnapshot: Schema.Boolean,
  supportsPushDefaultRemote: Schema.Boolean,
  /** Ignored files are recognised by the tool itself, or by Git's rules in its place. */
  ignoreClassifier: Schema.Literals(["native", "git-compatible-fallback"])
})
export type VcsDriverCapabilities = typeof VcsDriverCapabilities.Type

export const VcsRepositoryIdentity = Schema.Struct({
  kind: VcsDriverKind,
  rootPath: TrimmedNonEmptyString,
  metadataPath: Schema.NullOr(TrimmedNonEmptyString),
  freshness: VcsFreshness
})
export type VcsRepositoryIdentity = typeof VcsRepositoryIdentity.Type

export const VcsListWorkspaceFilesResult = Schema.Struct({
  paths: Schema.Array(TrimmedNonEmptyString),
  truncated: Schema.Boolean,
  freshness: VcsFreshness
})
export type VcsListWorkspaceFilesResult = typeof VcsListWorkspaceFilesResult.Type

export const VcsRemote = Schema.Struct({
  name: TrimmedNonEmptyString,
  url: TrimmedNonEmptyString,
  /** A push address of its own, if the remote has one. */
  pushUrl: OptionValue(TrimmedNonEmptyString),
  isPrimary: Schema.Boolean
})
export type VcsRemote = typeof VcsRemote.Type

export const VcsListRemotesResult = Schema.Struct({
  remotes: Schema.Array(VcsRemote),
  freshness: VcsFreshness
})
export type VcsListRemotesResult = typeof VcsListRemotesResult.Type

/** The process that failed. Its arguments and its output may hold secrets, so only their sizes travel. */
const processFields = {
  operation: Schema.String,
  command: Schema.String,
  cwd: Schema.String,
  argumentCount: Schema.optionalKey(NonNegativeInt)
}

export interface VcsProcess {
  readonly operation: string
  readonly command: string
  readonly cwd: string
  readonly argumentCount?: number
}

const describe = ({ operation, command, cwd }: VcsProcess) => `${operation}: ${command} (${cwd})`

const processOf = ({ operation, command, cwd, argumentCount }: VcsProcess): VcsProcess => ({
  operation,
  command,
  cwd,
  ...(argumentCount === undefined ? {} : { argumentCount })
})

export class VcsProcessSpawnError extends Schema.TaggedError<VcsProcessSpawnError>()("VcsProcessSpawnError", {
  ...processFields,
  cause: OpaqueFailure
}) {
  static fromProcessSpawnError(process: VcsProcess, failure: { readonly cause: unknown }) {
    return new VcsProcessSpawnError({ ...processOf(process), cause: failure.cause })
  }

  override get message() {
    return `VCS process failed to spawn in ${describe(this)}`
  }
}

export const VcsProcessExitFailureKind = Schema.Literals([
  "authentication",
  "not-found",
  "rate-limited",
  "command-failed"
])
export type VcsProcessExitFailureKind = typeof VcsProcessExitFailureKind.Type

const NOT_FOUND_DETAIL: ReadonlyMap<string, string> = new Map([
  ["glab", "Merge request not found."],
  ["gh", "Pull request not found."],
  ["az", "Pull request not found."]
])

const exitDetail = (command: string, failureKind: VcsProcessExitFailureKind | undefined) => {
  switch (failureKind) {
    case "authentication":
      return "Authentication failed."
    case "rate-limited":
      return "API rate limit exceeded."
    case "not-found":
      return NOT_FOUND_DETAIL.get(command) ?? "VCS resource not found."
    default:
      return "Process exited with a non-zero status."
  }
}

export class VcsProcessExitError extends Schema.TaggedError<VcsProcessExitError>()("VcsProcessExitError", {
  ...processFields,
  exitCode: Schema.Finite,
  detail: Schema.String,
  failureKind: Schema.optionalKey(VcsProcessExitFailureKind),
  stderrLength: Schema.optionalKey(NonNegativeInt),
  stderrTruncated: Schema.optionalKey(Schema.Boolean)
}) {
  static fromProcessExit(
    process: VcsProcess,
    result: { readonly exitCode: number; readonly stderr: string; readonly stderrTruncated: boolean },
    failureKind?: VcsProcessExitFailureKind
  ) {
    return new VcsProcessExitError({
      ...processOf(process),
      exitCode: result.exitCode,
      detail: exitDetail(process.command, failureKind),
      ...(failureKind === undefined ? {} : { failureKind }),
      stderrLength: result.stderr.length,
      stderrTruncated: result.stderrTruncated
    })
  }

  override get message() {
    return `VCS process failed in ${describe(this)} exited with ${this.exitCode} - ${this.detail}`
  }
}

export class VcsProcessTimeoutError extends Schema.TaggedError<VcsProcessTimeoutError>()(
  "VcsProcessTimeoutError",
  { ...processFields, timeoutMs: Schema.Finite }
) {
  static fromProcessTimeoutError(process: VcsProcess, timeout: { readonly timeoutMs: number }) {
    return new VcsProcessTimeoutError({ ...processOf(process), timeoutMs: timeout.timeoutMs })
  }

  override get message() {
    return `VCS process timed out in ${describe(this)} after ${this.timeoutMs}ms`
  }
}

export class VcsProcessStdinWriteError extends Schema.TaggedError<VcsProcessStdinWriteError>()(
  "VcsProcessStdinWriteError",
  { ...processFields, stdinBytes: NonNegativeInt, cause: OpaqueFailure }
) {
  override get message() {
    return `VCS process failed to write ${this.stdinBytes} bytes to stdin in ${describe(this)}`
  }
}

export class VcsProcessOutputReadError extends Schema.TaggedError<VcsProcessOutputReadError>()(
  "VcsProcessOutputReadError",
  { ...processFields, stream: Schema.Literals(["stdout", "stderr", "exitCode"]), cause: OpaqueFailure }
) {
  override get message() {
    return `VCS process failed to read ${this.stream} in ${describe(this)}`
  }
}

export class VcsProcessOutputLimitError extends Schema.TaggedError<VcsProcessOutputLimitError>()(
  "VcsProcessOutputLimitError",
  {
    ...processFields,
    stream: Schema.Literals(["stdout", "stderr"]),
    maxBytes: NonNegativeInt,
    observedBytes: NonNegativeInt
  }
) {
  override get message() {
    return `VCS process ${this.stream} produced ${this.observedBytes} bytes in ${describe(this)}, exceeding the ${this.maxBytes} byte limit`
  }
}

export class VcsProcessMissingExitCodeError extends Schema.TaggedError<VcsProcessMissingExitCodeError>()(
  "VcsProcessMissingExitCodeError",
  processFields
) {
  override get message() {
    return `VCS process completed without an exit code in ${describe(this)}`
  }
}

export class VcsRepositoryDetectionError extends Schema.TaggedError<VcsRepositoryDetectionError>()(
  "VcsRepositoryDetectionError",
  {
    operation: Schema.String,
    cwd: Schema.String,
    detail: Schema.String,
    cause: Schema.optionalKey(OpaqueFailure)
  }
) {
  override get message() {
    return `VCS repository detection failed in ${this.operation}: ${this.cwd} - ${this.detail}`
  }
}

export class VcsUnsupportedOperationError extends Schema.TaggedError<VcsUnsupportedOperationError>()(
  "VcsUnsupportedOperationError",
  { operation: Schema.String, kind: VcsDriverKind, detail: Schema.String }
) {
  override get message() {
    return `VCS operation is unsupported for ${this.kind} in ${this.operation}: ${this.detail}`
  }
}

/** Failures of talking to a process that did start. */
export const VcsOutputDecodeError = Schema.Union([
  VcsProcessStdinWriteError,
  VcsProcessOutputReadError,
  VcsProcessOutputLimitError,
  VcsProcessMissingExitCodeError
])
export type VcsOutputDecodeError = typeof VcsOutputDecodeError.Type

/** Every failure of a version-control driver. */
export const VcsError = Schema.Union([
  VcsProcessSpawnError,
  VcsProcessExitError,
  VcsProcessTimeoutError,
  VcsProcessStdinWriteError,
  VcsProcessOutputReadError,
  VcsProcessOutputLimitError,
  VcsProcessMissingExitCodeError,
  VcsRepositoryDetectionError,
  VcsUnsupportedOperationError
])
export type VcsError = typeof VcsError.Type
