import * as Schema from "effect/Schema"
import { ProviderInstanceId } from "../providers/providerInstances.ts"
import { NonNegativeInt, PositiveInt, TrimmedNonEmptyString, textUpTo } from "../schema.ts"

export const DEFAULT_TERMINAL_ID = "term-1"

const TerminalId = textUpTo(128)
export const TerminalColumns = Schema.Int.check(Schema.isBetween({ minimum: 1, maximum: 1000 }))
export const TerminalRows = Schema.Int.check(Schema.isBetween({ minimum: 1, maximum: 500 }))

// A name that breaks the rules must fail here: as the key of a map it would only be left out.
const EnvironmentVariables = Schema.Record(
  Schema.String,
  Schema.String.check(Schema.isMaxLength(8192))
).check(
  Schema.isPropertyNames(
    Schema.String.check(Schema.isPattern(/^[A-Za-z_][A-Za-z0-9_]*$/), Schema.isMaxLength(128))
  ),
  Schema.isMaxProperties(128)
)

export const TerminalThreadInput = Schema.Struct({ threadId: TrimmedNonEmptyString })
export type TerminalThreadInput = typeof TerminalThreadInput.Type

export const TerminalClearInput = Schema.Struct({ ...TerminalThreadInput.fields, terminalId: TerminalId })
export type TerminalClearInput = typeof TerminalClearInput.Type

const terminal = TerminalClearInput.fields
const shell = {
  /** The thread's worktree; null for none. */
  worktreePath: Schema.optionalKey(Schema.NullOr(TrimmedNonEmptyString)),
  env: Schema.optionalKey(EnvironmentVariables),
  /** The shell runs in the environment of this provider instance. */
  providerInstanceId: Schema.optionalKey(ProviderInstanceId)
}

export const TerminalOpenInput = Schema.Struct({
  ...terminal,
  cwd: TrimmedNonEmptyString,
  cols: Schema.optionalKey(TerminalColumns),
  rows: Schema.optionalKey(TerminalRows),
  ...shell
})
export type TerminalOpenInput = typeof TerminalOpenInput.Type

export const TerminalAttachInput = Schema.Struct({
  ...terminal,
  cwd: Schema.optionalKey(TrimmedNonEmptyString),
  cols: Schema.optionalKey(TerminalColumns),
  rows: Schema.optionalKey(TerminalRows),
  ...shell,
  restartIfNotRunning: Schema.optionalKey(Schema.Boolean)
})
export type TerminalAttachInput = typeof TerminalAttachInput.Type

export const TerminalWriteInput = Schema.Struct({
  ...terminal,
  data: Schema.String.check(Schema.isBetweenLength(1, 65536))
})
export type TerminalWriteInput = typeof TerminalWriteInput.Type

export const TerminalResizeInput = Schema.Struct({ ...terminal, cols: TerminalColumns, rows: TerminalRows })
export type TerminalResizeInput = typeof TerminalResizeInput.Type

export const TerminalRestartInput = Schema.Struct({
  ...terminal,
  cwd: TrimmedNonEmptyString,
  cols: TerminalColumns,
  rows: TerminalRows,
  ...shell
})
export type TerminalRestartInput = typeof TerminalRestartInput.Type

export const TerminalCloseInput = Schema.Struct({
  ...TerminalThreadInput.fields,
  terminalId: Schema.optionalKey(TerminalId),
  deleteHistory: Schema.optionalKey(Schema.Boolean)
})
export type TerminalCloseInput = typeof TerminalCloseInput.Type

export const TerminalSessionStatus = Schema.Literals(["starting", "running", "exited", "error"])
export type TerminalSessionStatus = typeof TerminalSessionStatus.Type

// What the computer reports is not trimmed: these are the values under which it keeps the terminal.
const NonEmpty = Schema.String.check(Schema.isMinLength(1))
const Label = Schema.String.check(Schema.isMaxLength(128))

const session = {
  threadId: NonEmpty,
  terminalId: NonEmpty,
  cwd: NonEmpty,
  worktreePath: Schema.NullOr(TrimmedNonEmptyString),
  status: TerminalSessionStatus,
  pid: Schema.NullOr(PositiveInt)
}
const exit = { exitCode: Schema.NullOr(Schema.Int), exitSignal: Schema.NullOr(Schema.Int) }

/** One terminal with the output that is still kept. */
export const TerminalSessionSnapshot = Schema.Struct({
  ...session,
  history: Schema.String,
  ...exit,
  label: Label,
  updatedAt: Schema.String,
  sequence: Schema.optionalKey(NonNegativeInt)
})
export type TerminalSessionSnapshot = typeof TerminalSessionSnapshot.Type

export const TerminalSummary = Schema.Struct({
  ...session,
  ...exit,
  /** True while a process other than the shell runs in the terminal. */
  hasRunningSubprocess: Schema.Boolean,
  label: Label,
  updatedAt: Schema.String
})
export type TerminalSummary = typeof TerminalSummary.Type

/** A snapshot replaces all terminals that the receiver held. */
export const TerminalMetadataStreamEvent = Schema.Union([
  Schema.Struct({ type: Schema.Literal("snapshot"), terminals: Schema.Array(TerminalSummary) }),
  Schema.Struct({ type: Schema.Literal("upsert"), terminal: TerminalSummary }),
  Schema.Struct({ type: Schema.Literal("remove"), threadId: NonEmpty, terminalId: NonEmpty })
])
export type TerminalMetadataStreamEvent = typeof TerminalMetadataStreamEvent.Type

const terminalEvent = <const Type extends string, const Fields extends Schema.Struct.Fields>(
  type: Type,
  fields: Fields
) =>
  Schema.Struct({
    threadId: NonEmpty,
    terminalId: NonEmpty,
    sequence: Schema.optionalKey(NonNegativeInt),
    type: Schema.Literal(type),
    ...fields
  })

const afterStart = [
  terminalEvent("output", { data: Schema.String }),
  terminalEvent("exited", exit),
  terminalEvent("closed", {}),
  terminalEvent("error", { message: NonEmpty }),
  terminalEvent("cleared", {}),
  terminalEvent("restarted", { snapshot: TerminalSessionSnapshot }),
  terminalEvent("activity", { hasRunningSubprocess: Schema.Boolean, label: Label })
] as const

export const TerminalEvent = Schema.Union([
  terminalEvent("started", { snapshot: TerminalSessionSnapshot }),
  ...afterStart
])
export type TerminalEvent = typeof TerminalEvent.Type

/** The stream begins with the terminal as it stands. What happens to it follows. */
export const TerminalAttachStreamEvent = Schema.Union([
  Schema.Struct({ type: Schema.Literal("snapshot"), snapshot: TerminalSessionSnapshot }),
  ...afterStart
])
export type TerminalAttachStreamEvent = typeof TerminalAttachStreamEvent.Type
