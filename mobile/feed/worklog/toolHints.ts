import {
  ToolActivityNativeAppReference,
  type ToolActivityIcon,
  type ToolActivitySource
} from "@quarnix/contracts/providers/toolActivity"
import { fieldsOf, isJsonObject, trimmed } from "@quarnix/shared/jsonFields"
import * as Schema from "effect/Schema"
import type { ToolActivityPresentation } from "./workLogEntry"

const LONGEST_URL = 4096
const LONGEST_NAME = 160
const LONGEST_KEY = 512

const urlOf = (value: unknown, schemes: ReadonlyArray<string>): string | undefined => {
  const text = trimmed(value)
  if (text === undefined || text.length > LONGEST_URL || !URL.canParse(text)) return undefined
  const url = new URL(text)
  return schemes.includes(url.protocol) ? url.href : undefined
}

const PAGE = ["http:", "https:"]
const IMAGE = [...PAGE, "data:"]

const isApp = Schema.is(ToolActivityNativeAppReference)

const appFrom = (value: unknown): ToolActivityNativeAppReference | undefined => {
  const { _tag, appId, displayName } = fieldsOf(value)
  const app =
    _tag === "app-id" ? { _tag, appId: trimmed(appId) } : { _tag, displayName: trimmed(displayName) }
  return isApp(app) ? app : undefined
}

const activityIcon = (value: unknown): ToolActivityIcon | undefined => {
  const { _tag, app, faviconUrl, faviconUrlDark, logoUrl, logoUrlDark, pageUrl } = fieldsOf(value)
  switch (_tag) {
    case "website": {
      const page = urlOf(pageUrl, PAGE)
      const [light, dark] = [urlOf(faviconUrl, IMAGE), urlOf(faviconUrlDark, IMAGE)]
      return page === undefined
        ? undefined
        : {
            _tag,
            pageUrl: page,
            ...(light !== undefined && { faviconUrl: light }),
            ...(dark !== undefined && { faviconUrlDark: dark })
          }
    }
    case "native-app": {
      const known = appFrom(app)
      return known && { _tag, app: known }
    }
    case "themed-logo": {
      const [light, dark] = [urlOf(logoUrl, IMAGE), urlOf(logoUrlDark, IMAGE)]
      return light === undefined
        ? undefined
        : { _tag, logoUrl: light, ...(dark !== undefined && { logoUrlDark: dark }) }
    }
    default:
      return undefined
  }
}

const SOURCE_KINDS: ReadonlyArray<unknown> = ["browser", "computer", "integration"]

const sourceFrom = (value: unknown): ToolActivitySource | undefined => {
  const source = fieldsOf(value)
  const [key, name] = [trimmed(source["key"]), trimmed(source["name"])]
  if (key === undefined || name === undefined || !SOURCE_KINDS.includes(source["kind"])) return undefined
  if (key.length > LONGEST_KEY || name.length > LONGEST_NAME) return undefined
  const icon = activityIcon(source["icon"])
  return { key, name, kind: source["kind"] as ToolActivitySource["kind"], ...(icon && { icon }) }
}

/** How a tool wants to be shown, as far as its payload says so in a form that can be trusted. */
export const extractToolActivityPresentation = (payload: unknown): ToolActivityPresentation => {
  if (!isJsonObject(payload)) return {}
  const { toolSurface } = payload
  const toolIcon = activityIcon(payload["toolIcon"])
  const toolSource = sourceFrom(payload["toolSource"])
  return {
    ...((toolSurface === "browser" || toolSurface === "computer") && { toolSurface }),
    ...(toolIcon && { toolIcon }),
    ...(toolSource && { toolSource })
  }
}
