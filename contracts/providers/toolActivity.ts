import * as Schema from "effect/Schema"
import { textUpTo } from "../schema.ts"

const Url = textUpTo(4096)

/** The kinds of item that are a tool at work. */
export const ToolLifecycleItemType = Schema.Literals([
  "command_execution",
  "file_change",
  "mcp_tool_call",
  "dynamic_tool_call",
  "collab_agent_tool_call",
  "web_search",
  "image_view"
])
export type ToolLifecycleItemType = typeof ToolLifecycleItemType.Type

export const isToolLifecycleItemType = Schema.is(ToolLifecycleItemType)

/** Where a tool acted. */
export const ToolActivitySurface = Schema.Literals(["browser", "computer"])
export type ToolActivitySurface = typeof ToolActivitySurface.Type

/** An application on the computer. */
export const ToolActivityNativeAppReference = Schema.Union([
  Schema.TaggedStruct("app-id", { appId: textUpTo(512).check(Schema.isPattern(/^[A-Za-z0-9._-]+$/)) }),
  Schema.TaggedStruct("display-name", { displayName: textUpTo(160) })
])
export type ToolActivityNativeAppReference = typeof ToolActivityNativeAppReference.Type

export const ToolActivityIcon = Schema.Union([
  Schema.TaggedStruct("website", {
    pageUrl: Url,
    faviconUrl: Schema.optionalKey(Url),
    faviconUrlDark: Schema.optionalKey(Url)
  }),
  Schema.TaggedStruct("native-app", { app: ToolActivityNativeAppReference }),
  Schema.TaggedStruct("themed-logo", { logoUrl: Url, logoUrlDark: Schema.optionalKey(Url) })
])
export type ToolActivityIcon = typeof ToolActivityIcon.Type

/** The integration that a tool belongs to. */
export const ToolActivitySource = Schema.Struct({
  key: textUpTo(512),
  name: textUpTo(160),
  kind: Schema.Literals(["browser", "computer", "integration"]),
  icon: Schema.optionalKey(ToolActivityIcon)
})
export type ToolActivitySource = typeof ToolActivitySource.Type
