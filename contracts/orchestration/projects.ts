import * as Schema from "effect/Schema"
import { RepositoryIdentity, ThreadEnvMode } from "../environment/environmentDescriptor.ts"
import { ProjectId } from "../identifiers.ts"
import { quickToRead } from "../quickReading.ts"
import { readableText } from "../readableText.ts"
import { IsoDateTime, mended, TrimmedNonEmptyString, textUpTo } from "../schema.ts"
import { ModelSelection } from "./turnInputs.ts"

const nameOfFolder = (path: unknown) =>
  typeof path === "string" ? path.split(/[\\/]/).findLast(Boolean) : undefined

/** Fills in an unreadable time of a record with the record's other time, or with 1970 if that can't be read either. */
export const otherTime = (time: unknown): string =>
  typeof time === "string" ? time : new Date(0).toISOString()

export const ProjectScriptIcon = Schema.Literals(["play", "test", "lint", "configure", "build", "debug"])
export type ProjectScriptIcon = typeof ProjectScriptIcon.Type

/** A named command of a project. */
export const ProjectScript = Schema.Struct({
  id: TrimmedNonEmptyString,
  name: TrimmedNonEmptyString,
  command: TrimmedNonEmptyString,
  icon: ProjectScriptIcon,
  runOnWorktreeCreate: Schema.Boolean,
  previewUrl: Schema.optionalKey(TrimmedNonEmptyString),
  autoOpenPreview: Schema.optionalKey(Schema.Boolean)
})
export type ProjectScript = typeof ProjectScript.Type

export const ProjectFaviconPath = TrimmedNonEmptyString.check(
  Schema.isMaxLength(1024),
  Schema.isPattern(/\.(?:avif|gif|ico|jpe?g|png|svg|webp)$/i)
)
export type ProjectFaviconPath = typeof ProjectFaviconPath.Type

export const ProjectIconColor = Schema.Literals([
  "gray",
  "red",
  "orange",
  "amber",
  "yellow",
  "lime",
  "green",
  "emerald",
  "teal",
  "cyan",
  "sky",
  "blue",
  "indigo",
  "violet",
  "purple",
  "fuchsia",
  "pink",
  "rose"
])
export type ProjectIconColor = typeof ProjectIconColor.Type

/** The icon that the user chose for a project. */
export const ProjectIconOverride = Schema.Union([
  Schema.Struct({
    kind: Schema.Literal("lucide"),
    name: TrimmedNonEmptyString.check(Schema.isMaxLength(64), Schema.isPattern(/^[a-z0-9]+(?:-[a-z0-9]+)*$/)),
    color: ProjectIconColor
  }),
  Schema.Struct({
    kind: Schema.Literal("emoji"),
    emoji: textUpTo(32)
  })
])
export type ProjectIconOverride = typeof ProjectIconOverride.Type

/** A project in the list view, where deleted ones do not appear. */
export const OrchestrationProjectShell = quickToRead(
  Schema.Struct({
    id: ProjectId,
    title: TrimmedNonEmptyString,
    /** The project's folder on the computer. */
    workspaceRoot: TrimmedNonEmptyString,
    repositoryIdentity: Schema.optionalKey(Schema.NullOr(RepositoryIdentity)),
    defaultModelSelection: Schema.NullOr(ModelSelection),
    defaultThreadEnvMode: Schema.optionalKey(Schema.NullOr(ThreadEnvMode)),
    autoPull: Schema.optionalKey(Schema.Boolean),
    faviconPath: Schema.optionalKey(Schema.NullOr(ProjectFaviconPath)),
    projectIcon: Schema.optionalKey(Schema.NullOr(ProjectIconOverride)),
    scripts: Schema.Array(ProjectScript),
    createdAt: IsoDateTime,
    updatedAt: IsoDateTime
  })
)
export type OrchestrationProjectShell = typeof OrchestrationProjectShell.Type

/** A project in a list. Also reads what an older or newer computer writes in a slightly different form. */
export const ListedProject = mended(OrchestrationProjectShell, {
  title: ({ title, workspaceRoot }) => readableText(title) ?? nameOfFolder(workspaceRoot),
  defaultModelSelection: () => null,
  scripts: () => [],
  createdAt: ({ updatedAt }) => otherTime(updatedAt),
  updatedAt: ({ createdAt }) => otherTime(createdAt)
})

export const OrchestrationProject = Schema.Struct({
  ...OrchestrationProjectShell.fields,
  deletedAt: Schema.NullOr(IsoDateTime)
})
export type OrchestrationProject = typeof OrchestrationProject.Type
