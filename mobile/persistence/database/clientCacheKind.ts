import * as Schema from "effect/Schema"

/** The kinds of records that are cached of a computer. Rows of any other kind are a mistake. */
export const ClientCacheKind = Schema.Literals([
  "shell",
  "thread",
  "thread-marks",
  "block-marks",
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
  "case-text",
  "unlisted-case"
])
export type ClientCacheKind = typeof ClientCacheKind.Type

/** The papers that were read, and whose they are. The lawyer counts on having them, also after a cache was cleared. */
export const PAPER_KINDS: ReadonlyArray<ClientCacheKind> = ["case-text", "unlisted-case"]
