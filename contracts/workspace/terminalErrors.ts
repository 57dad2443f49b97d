import * as Schema from "effect/Schema"
import { ProviderInstanceId } from "../providers/providerInstances.ts"
import { OpaqueFailure } from "../schema.ts"
import { TerminalColumns, TerminalRows } from "./terminal.ts"

export class TerminalCwdNotFoundError extends Schema.TaggedError<TerminalCwdNotFoundError>()(
  "TerminalCwdNotFoundError",
  { cwd: Schema.String }
) {
  override get message() {
    return `Terminal cwd does not exist: ${this.cwd}`
  }
}

export class TerminalCwdNotDirectoryError extends Schema.TaggedError<TerminalCwdNotDirectoryError>()(
  "TerminalCwdNotDirectoryError",
  { cwd: Schema.String }
) {
  override get message() {
    return `Terminal cwd is not a directory: ${this.cwd}`
  }
}

export class TerminalCwdStatError extends Schema.TaggedError<TerminalCwdStatError>()("TerminalCwdStatError", {
  cwd: Schema.String,
  cause: OpaqueFailure
}) {
  override get message() {
    return `Failed to access terminal cwd: ${this.cwd}`
  }
}

const terminal = { threadId: Schema.String, terminalId: Schema.String }
const describe = (error: { readonly threadId: string; readonly terminalId: string }) =>
  `thread: ${error.threadId}, terminal: ${error.terminalId}`

export class TerminalHistoryError extends Schema.TaggedError<TerminalHistoryError>()("TerminalHistoryError", {
  operation: Schema.Literals(["read", "truncate", "migrate"]),
  ...terminal,
  cause: Schema.optionalKey(OpaqueFailure)
}) {
  override get message() {
    return `Failed to ${this.operation} terminal history for ${describe(this)}`
  }
}

export class TerminalSessionLookupError extends Schema.TaggedError<TerminalSessionLookupError>()(
  "TerminalSessionLookupError",
  terminal
) {
  override get message() {
    return `Unknown terminal ${describe(this)}`
  }
}

export class TerminalProviderInstanceNotFoundError extends Schema.TaggedError<TerminalProviderInstanceNotFoundError>()(
  "TerminalProviderInstanceNotFoundError",
  { providerInstanceId: ProviderInstanceId }
) {
  override get message() {
    return `Provider instance is not available: ${this.providerInstanceId}`
  }
}

export class TerminalProviderEnvironmentError extends Schema.TaggedError<TerminalProviderEnvironmentError>()(
  "TerminalProviderEnvironmentError",
  { providerInstanceId: ProviderInstanceId, cause: OpaqueFailure }
) {
  override get message() {
    return `Could not prepare the terminal environment for provider instance: ${this.providerInstanceId}`
  }
}

export class TerminalNotRunningError extends Schema.TaggedError<TerminalNotRunningError>()(
  "TerminalNotRunningError",
  terminal
) {
  override get message() {
    return `Terminal is not running for ${describe(this)}`
  }
}

export class TerminalWriteError extends Schema.TaggedError<TerminalWriteError>()("TerminalWriteError", {
  ...terminal,
  terminalPid: Schema.Finite,
  cause: OpaqueFailure
}) {
  override get message() {
    return `Failed to write to terminal for ${describe(this)}, PID: ${this.terminalPid}`
  }
}

export class TerminalResizeError extends Schema.TaggedError<TerminalResizeError>()("TerminalResizeError", {
  ...terminal,
  terminalPid: Schema.Finite,
  cols: TerminalColumns,
  rows: TerminalRows,
  cause: OpaqueFailure
}) {
  override get message() {
    return `Failed to resize terminal for ${describe(this)}, PID: ${this.terminalPid} to ${this.cols}x${this.rows}`
  }
}

export const TerminalCwdError = Schema.Union([
  TerminalCwdNotFoundError,
  TerminalCwdNotDirectoryError,
  TerminalCwdStatError
])
export type TerminalCwdError = typeof TerminalCwdError.Type

export const TerminalError = Schema.Union([
  TerminalCwdNotFoundError,
  TerminalCwdNotDirectoryError,
  TerminalCwdStatError,
  TerminalHistoryError,
  TerminalSessionLookupError,
  TerminalProviderInstanceNotFoundError,
  TerminalProviderEnvironmentError,
  TerminalNotRunningError,
  TerminalWriteError,
  TerminalResizeError
])
export type TerminalError = typeof TerminalError.Type
