import * as Schema from "effect/Schema"
import { ThreadId } from "../identifiers.ts"
import {
  NonNegativeInt,
  OpaqueFailure,
  PortSchema,
  PositiveInt,
  TrimmedNonEmptyString,
  textUpTo
} from "../schema.ts"
import { BrowserProfileId } from "./browserProfiles.ts"
import { PreviewViewportSetting } from "./previewDisplay.ts"

export const PREVIEW_URL_MAX_LENGTH = 2048
export const CONFIGURED_LOCAL_SERVER_URLS_MAX_ITEMS = 32

const PreviewUrl = textUpTo(PREVIEW_URL_MAX_LENGTH)
const PageTitle = Schema.String.check(Schema.isMaxLength(512))

/** A tab of the browser beside a thread. */
export const PreviewTabId = textUpTo(128)
export type PreviewTabId = typeof PreviewTabId.Type

/** The size at which a page is really drawn, whatever was set. */
export const PreviewRenderedViewportSize = Schema.Struct({ width: PositiveInt, height: PositiveInt })
export type PreviewRenderedViewportSize = typeof PreviewRenderedViewportSize.Type

const page = { url: PreviewUrl, title: PageTitle }
const loadFailure = { ...page, code: Schema.Int, description: Schema.String }

export const PreviewNavStatus = Schema.Union([
  Schema.TaggedStruct("Idle", {}),
  Schema.TaggedStruct("Loading", page),
  Schema.TaggedStruct("Success", page),
  Schema.TaggedStruct("LoadFailed", loadFailure)
])
export type PreviewNavStatus = typeof PreviewNavStatus.Type

export const PreviewSessionSnapshot = Schema.Struct({
  threadId: TrimmedNonEmptyString,
  tabId: PreviewTabId,
  navStatus: PreviewNavStatus,
  canGoBack: Schema.Boolean,
  canGoForward: Schema.Boolean,
  viewport: Schema.optionalKey(PreviewViewportSetting),
  profileId: Schema.optionalKey(BrowserProfileId),
  updatedAt: Schema.String
})
export type PreviewSessionSnapshot = typeof PreviewSessionSnapshot.Type

export const PreviewOpenInput = Schema.Struct({
  threadId: ThreadId,
  url: Schema.optionalKey(PreviewUrl),
  viewport: Schema.optionalKey(PreviewViewportSetting),
  profileId: Schema.optionalKey(BrowserProfileId)
})
export type PreviewOpenInput = typeof PreviewOpenInput.Type

const tab = { threadId: ThreadId, tabId: PreviewTabId }

export const PreviewNavigateInput = Schema.Struct({
  ...tab,
  url: PreviewUrl,
  resolvedTitle: Schema.optionalKey(PageTitle)
})
export type PreviewNavigateInput = typeof PreviewNavigateInput.Type

/** The client that draws a tab tells the computer how its navigation stands. */
export const PreviewReportStatusInput = Schema.Struct({
  ...tab,
  navStatus: PreviewNavStatus,
  canGoBack: Schema.Boolean,
  canGoForward: Schema.Boolean
})
export type PreviewReportStatusInput = typeof PreviewReportStatusInput.Type

export const PreviewRefreshInput = Schema.Struct(tab)
export type PreviewRefreshInput = typeof PreviewRefreshInput.Type

export const PreviewResizeInput = Schema.Struct({ ...tab, viewport: PreviewViewportSetting })
export type PreviewResizeInput = typeof PreviewResizeInput.Type

export const PreviewCloseInput = Schema.Struct({
  threadId: ThreadId,
  tabId: Schema.optionalKey(PreviewTabId)
})
export type PreviewCloseInput = typeof PreviewCloseInput.Type

export const PreviewListInput = Schema.Struct({ threadId: ThreadId })
export type PreviewListInput = typeof PreviewListInput.Type

/** A list and the events after it belong together only under the same `serverEpoch`. */
export const PreviewListResult = Schema.Struct({
  sessions: Schema.Array(PreviewSessionSnapshot),
  serverEpoch: TrimmedNonEmptyString,
  revision: NonNegativeInt
})
export type PreviewListResult = typeof PreviewListResult.Type

const previewEvent = <const Type extends string, const Fields extends Schema.Struct.Fields>(
  type: Type,
  fields: Fields
) =>
  Schema.Struct({
    threadId: TrimmedNonEmptyString,
    tabId: PreviewTabId,
    createdAt: Schema.String,
    serverEpoch: TrimmedNonEmptyString,
    revision: PositiveInt,
    type: Schema.Literal(type),
    ...fields
  })

export const PreviewEvent = Schema.Union([
  previewEvent("opened", { snapshot: PreviewSessionSnapshot }),
  previewEvent("navigated", { snapshot: PreviewSessionSnapshot }),
  previewEvent("resized", { snapshot: PreviewSessionSnapshot }),
  previewEvent("failed", loadFailure),
  previewEvent("closed", {})
])
export type PreviewEvent = typeof PreviewEvent.Type

/** Addresses that the computer is asked to try, besides the servers that it finds by itself. */
export const ConfiguredLocalServerUrls = Schema.Array(PreviewUrl).check(
  Schema.isMaxLength(CONFIGURED_LOCAL_SERVER_URLS_MAX_ITEMS)
)
export type ConfiguredLocalServerUrls = typeof ConfiguredLocalServerUrls.Type

/** A web server that runs on the computer. */
export const DiscoveredLocalServer = Schema.Struct({
  host: TrimmedNonEmptyString,
  port: PortSchema,
  url: PreviewUrl,
  processName: Schema.NullOr(TrimmedNonEmptyString),
  pid: Schema.NullOr(PositiveInt),
  terminal: Schema.NullOr(Schema.Struct({ threadId: ThreadId, terminalId: TrimmedNonEmptyString }))
})
export type DiscoveredLocalServer = typeof DiscoveredLocalServer.Type

export const DiscoveredLocalServerList = Schema.Struct({
  servers: Schema.Array(DiscoveredLocalServer),
  scannedAt: Schema.String,
  /** Set when the configured addresses were tried too. */
  configuredUrlProbing: Schema.optionalKey(Schema.Literal(true))
})
export type DiscoveredLocalServerList = typeof DiscoveredLocalServerList.Type

export class PreviewSessionLookupError extends Schema.TaggedError<PreviewSessionLookupError>()(
  "PreviewSessionLookupError",
  { threadId: Schema.String, tabId: Schema.String }
) {
  override get message() {
    return `Unknown preview session: thread=${this.threadId}, tab=${this.tabId}`
  }
}

/** Tells how long the refused address was, never what it was. */
export class PreviewInvalidUrlError extends Schema.TaggedError<PreviewInvalidUrlError>()(
  "PreviewInvalidUrlError",
  {
    inputLength: Schema.Finite,
    reason: Schema.Literals(["empty", "parse", "unsupported-protocol", "unexpected"]),
    protocol: Schema.optionalKey(Schema.String),
    cause: OpaqueFailure
  }
) {
  override get message() {
    const protocol = this.protocol === undefined ? "" : `: ${this.protocol}`
    return `Invalid preview URL (${this.reason}${protocol}; input length ${this.inputLength}).`
  }
}

export const PreviewError = Schema.Union([PreviewSessionLookupError, PreviewInvalidUrlError])
export type PreviewError = typeof PreviewError.Type
