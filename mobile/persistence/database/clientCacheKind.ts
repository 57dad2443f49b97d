import * as Schema from "effect/Schema"

/** What is cached of a computer. Rows of any other kind are a mistake. */
export const ClientCacheKind = Schema.Literals([
  "shell",
  "thread",
  "thread-marks",
  "server-config",
  "vcs-refs",
  "project-favicon",
  "workbench",
  "case-list",
  "assistant",
  "revenue",
  "last-contact",
  "reported-name",
  "case-folder",
  "case-text"
])
export type ClientCacheKind = typeof ClientCacheKind.Type
