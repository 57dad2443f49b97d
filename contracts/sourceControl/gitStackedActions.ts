import * as Schema from "effect/Schema"
import { ThreadId } from "../identifiers.ts"
import { NonNegativeInt, PositiveInt, TrimmedNonEmptyString, textUpTo } from "../schema.ts"

/** Commit, push and pull request, alone or one after the other. */
export const GitStackedAction = Schema.Literals([
  "commit",
  "push",
  "create_pr",
  "commit_push",
  "commit_push_pr"
])
export type GitStackedAction = typeof GitStackedAction.Type

export const GitRunStackedActionInput = Schema.Struct({
  /** Chosen by the client. Every progress event repeats it. */
  actionId: TrimmedNonEmptyString,
  cwd: TrimmedNonEmptyString,
  action: GitStackedAction,
  commitMessage: Schema.optionalKey(textUpTo(10000)),
  /** Asks for a new branch before the commit. */
  featureBranch: Schema.optionalKey(Schema.Boolean),
  filePaths: Schema.optionalKey(Schema.Array(TrimmedNonEmptyString).check(Schema.isMinLength(1))),
  threadId: Schema.optionalKey(ThreadId)
})
export type GitRunStackedActionInput = typeof GitRunStackedActionInput.Type

export const GitRunStackedActionToastRunAction = Schema.Struct({ kind: GitStackedAction })
export type GitRunStackedActionToastRunAction = typeof GitRunStackedActionToastRunAction.Type

/** What each step did, or why it was skipped, and the notice to show for the whole. */
export const GitRunStackedActionResult = Schema.Struct({
  action: GitStackedAction,
  branch: Schema.Struct({
    status: Schema.Literals(["created", "skipped_not_requested"]),
    name: Schema.optionalKey(TrimmedNonEmptyString)
  }),
  commit: Schema.Struct({
    status: Schema.Literals(["created", "skipped_no_changes", "skipped_not_requested"]),
    commitSha: Schema.optionalKey(TrimmedNonEmptyString),
    subject: Schema.optionalKey(TrimmedNonEmptyString)
  }),
  push: Schema.Struct({
    status: Schema.Literals(["pushed", "skipped_not_requested", "skipped_up_to_date"]),
    branch: Schema.optionalKey(TrimmedNonEmptyString),
    upstreamBranch: Schema.optionalKey(TrimmedNonEmptyString),
    setUpstream: Schema.optionalKey(Schema.Boolean)
  }),
  pr: Schema.Struct({
    status: Schema.Literals(["created", "opened_existing", "skipped_not_requested"]),
    url: Schema.optionalKey(Schema.String),
    number: Schema.optionalKey(PositiveInt),
    baseBranch: Schema.optionalKey(TrimmedNonEmptyString),
    headBranch: Schema.optionalKey(TrimmedNonEmptyString),
    title: Schema.optionalKey(TrimmedNonEmptyString)
  }),
  toast: Schema.Struct({
    title: TrimmedNonEmptyString,
    description: Schema.optionalKey(TrimmedNonEmptyString),
    cta: Schema.Union([
      Schema.Struct({ kind: Schema.Literal("none") }),
      Schema.Struct({ kind: Schema.Literal("open_pr"), label: TrimmedNonEmptyString, url: Schema.String }),
      Schema.Struct({
        kind: Schema.Literal("run_action"),
        label: TrimmedNonEmptyString,
        action: GitRunStackedActionToastRunAction
      })
    ])
  })
})
export type GitRunStackedActionResult = typeof GitRunStackedActionResult.Type

export const GitActionProgressPhase = Schema.Literals(["branch", "commit", "push", "pr"])
export type GitActionProgressPhase = typeof GitActionProgressPhase.Type

export const GitActionProgressKind = Schema.Literals([
  "action_started",
  "phase_started",
  "hook_started",
  "hook_output",
  "hook_finished",
  "action_finished",
  "action_failed"
])
export type GitActionProgressKind = typeof GitActionProgressKind.Type

export const GitActionProgressStream = Schema.Literals(["stdout", "stderr"])
export type GitActionProgressStream = typeof GitActionProgressStream.Type

const progress = <const Kind extends GitActionProgressKind, const Fields extends Schema.Struct.Fields>(
  kind: Kind,
  fields: Fields
) =>
  Schema.Struct({
    actionId: TrimmedNonEmptyString,
    cwd: TrimmedNonEmptyString,
    action: GitStackedAction,
    kind: Schema.Literal(kind),
    ...fields
  })

export const GitActionProgressEvent = Schema.Union([
  progress("action_started", { phases: Schema.Array(GitActionProgressPhase) }),
  progress("phase_started", { phase: GitActionProgressPhase, label: TrimmedNonEmptyString }),
  progress("hook_started", { hookName: TrimmedNonEmptyString }),
  progress("hook_output", {
    hookName: Schema.NullOr(TrimmedNonEmptyString),
    stream: GitActionProgressStream,
    text: TrimmedNonEmptyString
  }),
  progress("hook_finished", {
    hookName: TrimmedNonEmptyString,
    exitCode: Schema.NullOr(Schema.Int),
    durationMs: Schema.NullOr(NonNegativeInt)
  }),
  progress("action_finished", { result: GitRunStackedActionResult }),
  progress("action_failed", {
    phase: Schema.NullOr(GitActionProgressPhase),
    message: TrimmedNonEmptyString
  })
])
export type GitActionProgressEvent = typeof GitActionProgressEvent.Type
