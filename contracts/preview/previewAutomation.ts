import * as Schema from "effect/Schema"
import { described, describedField } from "../descriptions.ts"
import { EnvironmentId } from "../identifiers.ts"
import { PortSchema, TrimmedNonEmptyString } from "../schema.ts"
import {
  PREVIEW_VIEWPORT_MAX_AREA,
  PREVIEW_VIEWPORT_MAX_DIMENSION,
  PREVIEW_VIEWPORT_MIN_DIMENSION,
  PreviewViewportPresetId
} from "./previewDisplay.ts"
import { PREVIEW_URL_MAX_LENGTH, PreviewTabId } from "./previewSessions.ts"

// What an agent may do with the browser of its thread. The descriptions are what the agent reads of its tools.

/** The operations of the protocol's first version. */
export const PREVIEW_AUTOMATION_V1_OPERATIONS = [
  "status",
  "open",
  "navigate",
  "snapshot",
  "click",
  "type",
  "press",
  "scroll",
  "evaluate",
  "waitFor",
  "recordingStart",
  "recordingStop"
] as const

export const PREVIEW_AUTOMATION_OPERATIONS = [
  ...PREVIEW_AUTOMATION_V1_OPERATIONS,
  "resize",
  "setColorScheme"
] as const

export const PreviewAutomationOperation = Schema.Literals(PREVIEW_AUTOMATION_OPERATIONS)
export type PreviewAutomationOperation = typeof PreviewAutomationOperation.Type

const target = {
  tabId: Schema.optionalKey(
    described(
      "Exact collaborative browser tab to target. Omit to use this agent session's current tab.",
      PreviewTabId
    )
  )
}

const timeout = {
  timeoutMs: Schema.optionalKey(
    described(
      "Maximum wait in milliseconds. Defaults to 15000; maximum 60000.",
      Schema.Int.check(Schema.isBetween({ minimum: 1, maximum: 60000 }))
    )
  )
}

// The text is not trimmed: an agent that writes white space around it is told of its mistake instead.
const AsWritten = Schema.String.check(Schema.isTrimmed(), Schema.isMinLength(1))
const AutomationUrl = AsWritten.check(Schema.isMaxLength(PREVIEW_URL_MAX_LENGTH))
const URL_HINT =
  "Use an absolute http(s) URL or a schemeless host, for example example.com or localhost:5173. Schemeless public hosts use https and loopback hosts use http."

const LOCATOR =
  "Playwright selector, preferably role/text based, for example role=button[name='Send'] or text=Continue. Use snapshot first to inspect the page."
const Locator = described(LOCATOR, TrimmedNonEmptyString)
const SELECTOR =
  "Legacy CSS selector such as button[type='submit']. Prefer locator for resilient role/text targeting."
const Selector = described(SELECTOR, TrimmedNonEmptyString)

interface ElementTarget {
  readonly selector?: string
  readonly locator?: string
}

const isAmbiguous = ({ selector, locator }: ElementTarget) => selector !== undefined && locator !== undefined
const AMBIGUOUS = "Provide at most one of selector or locator."

export const PreviewAutomationTabTargetInput = Schema.Struct(target)
export type PreviewAutomationTabTargetInput = typeof PreviewAutomationTabTargetInput.Type

export const PreviewAutomationOpenInput = Schema.Struct({
  ...target,
  url: Schema.optionalKey(
    described(`Optional initial page URL. ${URL_HINT} Omit to open a blank tab.`, AutomationUrl)
  ),
  open: Schema.optionalKey(
    described(
      "Whether to open the thread-bound inline preview for the human. Defaults to true; set false for background-only automation.",
      Schema.Boolean
    )
  ),
  show: Schema.optionalKey(
    described(
      "Deprecated alias for open. Whether to reveal the thread-bound inline preview to the human.",
      Schema.Boolean
    )
  ),
  reuseExistingTab: Schema.optionalKey(
    described(
      "Reuse tabId when supplied, otherwise this agent session's current tab. Defaults to true; set false to create a new tab.",
      Schema.Boolean
    )
  )
})
  .annotate({
    description:
      "Opens the collaborative browser for the current thread. Use preview_navigate afterward when readiness waiting matters."
  })
  .check(
    Schema.makeFilter(
      ({ tabId, reuseExistingTab }) =>
        tabId === undefined ||
        reuseExistingTab !== false ||
        "tabId cannot be combined with reuseExistingTab=false."
    )
  )
export type PreviewAutomationOpenInput = typeof PreviewAutomationOpenInput.Type

export const BrowserNavigationTarget = Schema.Union([
  Schema.Struct({
    kind: described("Selects direct URL navigation.", Schema.Literal("url")),
    url: described(`Direct website URL. ${URL_HINT}`, AutomationUrl)
  }),
  Schema.Struct({
    kind: described(
      "Selects a dev-server port relative to the current execution environment.",
      Schema.Literal("environment-port")
    ),
    port: described("Dev-server TCP port inside the current environment.", PortSchema),
    protocol: Schema.optionalKey(
      described("Dev-server protocol. Defaults to http.", Schema.Literals(["http", "https"]))
    ),
    path: Schema.optionalKey(
      described("Optional path, query, and fragment, for example /settings?tab=account.", Schema.String)
    )
  })
])
export type BrowserNavigationTarget = typeof BrowserNavigationTarget.Type

export const PreviewAutomationNavigateInput = Schema.Struct({
  ...target,
  url: Schema.optionalKey(
    described(
      `Website URL. ${URL_HINT} Use this for public pages and directly reachable URLs.`,
      AutomationUrl
    )
  ),
  target: Schema.optionalKey(
    described(
      "Environment-relative target. Prefer {kind:'environment-port',port:5173} for a dev server in the current environment.",
      BrowserNavigationTarget
    )
  ),
  readiness: describedField(
    "Readiness milestone before returning. 'load' is the default; use 'none' only when a later wait call will verify the page.",
    described(
      "Readiness milestone before returning. 'load' waits for loading to stop (default), 'domContentLoaded' waits for an interactive document, and 'none' returns immediately.",
      Schema.Literals(["load", "domContentLoaded", "none"])
    )
  ),
  ...timeout
})
  .annotate({
    description:
      "Navigates the active browser tab. Provide exactly one of url or target; for most public pages use url."
  })
  .check(
    Schema.makeFilter(
      (input) =>
        (input.url === undefined) !== (input.target === undefined) || "Provide exactly one of url or target."
    )
  )
export type PreviewAutomationNavigateInput = typeof PreviewAutomationNavigateInput.Type

/** Where a URL that an agent asked for leads from the desktop. */
export const PreviewUrlResolution = Schema.Struct({
  requestedUrl: Schema.String,
  resolvedUrl: Schema.String,
  resolutionKind: Schema.Literals(["direct", "direct-private-network"]),
  environmentId: EnvironmentId
})
export type PreviewUrlResolution = typeof PreviewUrlResolution.Type

const Dimension = Schema.Int.check(
  Schema.isBetween({ minimum: PREVIEW_VIEWPORT_MIN_DIMENSION, maximum: PREVIEW_VIEWPORT_MAX_DIMENSION })
)

const resizeFault = (input: {
  readonly mode: "fill" | "freeform" | "preset"
  readonly preset?: string
  readonly width?: number
  readonly height?: number
  readonly orientation?: string
}): string | undefined => {
  const { mode, preset, width, height, orientation } = input
  if ((width === undefined) !== (height === undefined)) {
    return "Custom dimensions require both width and height."
  }
  const hasSize = width !== undefined && height !== undefined
  if (mode === "fill") {
    return preset !== undefined || hasSize || orientation !== undefined
      ? "Fill mode does not accept a preset, dimensions, or orientation."
      : undefined
  }
  if (mode === "freeform" && (!hasSize || preset !== undefined || orientation !== undefined)) {
    return "Freeform mode requires width and height and does not accept a preset or orientation."
  }
  if (mode === "preset" && (preset === undefined || hasSize)) {
    return "Preset mode requires a preset and does not accept custom dimensions."
  }
  return hasSize && width * height > PREVIEW_VIEWPORT_MAX_AREA
    ? `Custom viewport area must not exceed ${PREVIEW_VIEWPORT_MAX_AREA} pixels.`
    : undefined
}

export const PreviewAutomationResizeInput = Schema.Struct({
  ...target,
  mode: described(
    "Viewport mode: fill follows the preview panel, freeform uses exact independently resizable dimensions, and preset uses a named device size.",
    Schema.Literals(["fill", "freeform", "preset"])
  ),
  preset: describedField(
    "Named device size. Required only when mode is preset.",
    described("Named viewport from Chrome DevTools' standard device catalog.", PreviewViewportPresetId)
  ),
  width: Schema.optionalKey(
    described("Freeform viewport width in CSS pixels. Required only in freeform mode.", Dimension)
  ),
  height: Schema.optionalKey(
    described("Freeform viewport height in CSS pixels. Required only in freeform mode.", Dimension)
  ),
  orientation: describedField(
    "Orientation for a named device preset. It is not accepted in fill or freeform mode.",
    described(
      "Orientation for a fixed device preset. Defaults to the preset's native orientation.",
      Schema.Literals(["portrait", "landscape"])
    )
  ),
  ...timeout
})
  .annotate({
    description:
      "Sets the active browser tab to fill-panel, independently resizable freeform, or named device-preset sizing."
  })
  .check(Schema.makeFilter(resizeFault))
export type PreviewAutomationResizeInput = typeof PreviewAutomationResizeInput.Type

export const PreviewAutomationColorScheme = Schema.Literals(["system", "light", "dark"])
export type PreviewAutomationColorScheme = typeof PreviewAutomationColorScheme.Type

export const PreviewAutomationSetColorSchemeInput = Schema.Struct({
  ...target,
  colorScheme: described(
    "Emulated prefers-color-scheme for the page: light, dark, or system to follow the OS appearance.",
    PreviewAutomationColorScheme
  )
}).annotate({
  description: "Emulates prefers-color-scheme in the active browser tab without changing the OS or app theme."
})
export type PreviewAutomationSetColorSchemeInput = typeof PreviewAutomationSetColorSchemeInput.Type

const clickFault = ({
  selector,
  locator,
  x,
  y
}: ElementTarget & { readonly x?: number; readonly y?: number }) => {
  if ((x === undefined) !== (y === undefined)) return "Coordinates require both x and y."
  const targets = [selector, locator, x].filter((value) => value !== undefined)
  return targets.length === 1 || "Provide exactly one click target."
}

export const PreviewAutomationClickInput = Schema.Struct({
  ...target,
  selector: Schema.optionalKey(Selector),
  locator: Schema.optionalKey(Locator),
  x: Schema.optionalKey(
    described("Viewport-relative X coordinate in CSS pixels. Must be paired with y.", Schema.Finite)
  ),
  y: Schema.optionalKey(
    described("Viewport-relative Y coordinate in CSS pixels. Must be paired with x.", Schema.Finite)
  ),
  ...timeout
})
  .annotate({
    description: "Clicks one target. Provide exactly one of locator, selector, or the x/y coordinate pair."
  })
  .check(Schema.makeFilter(clickFault))
export type PreviewAutomationClickInput = typeof PreviewAutomationClickInput.Type

export const PreviewAutomationTypeInput = Schema.Struct({
  ...target,
  text: described("Literal text to insert.", Schema.String),
  selector: describedField("Legacy CSS selector for the input. Prefer locator.", Selector),
  locator: describedField(
    "Playwright selector for the input, for example role=textbox[name='Message'] or textarea[placeholder*='Message'].",
    Locator
  ),
  clear: Schema.optionalKey(
    described("Clear the existing input value before inserting text. Defaults to false.", Schema.Boolean)
  ),
  ...timeout
})
  .annotate({
    description:
      "Types into locator/selector, or into the currently focused element when neither target is provided."
  })
  .check(Schema.makeFilter((input) => !isAmbiguous(input) || AMBIGUOUS))
export type PreviewAutomationTypeInput = typeof PreviewAutomationTypeInput.Type

export const PreviewAutomationPressInput = Schema.Struct({
  ...target,
  key: described(
    "Keyboard key name such as Enter, Escape, Tab, ArrowDown, Backspace, or a single character.",
    AsWritten
  ),
  modifiers: Schema.optionalKey(
    described(
      "Modifier keys held while pressing key.",
      Schema.Array(Schema.Literals(["Alt", "Control", "Meta", "Shift"]))
    )
  )
}).annotate({ description: "Presses one keyboard key in the active browser tab." })
export type PreviewAutomationPressInput = typeof PreviewAutomationPressInput.Type

export const PreviewAutomationScrollInput = Schema.Struct({
  ...target,
  deltaX: Schema.optionalKey(
    described("Horizontal scroll delta in CSS pixels. Positive scrolls right. Defaults to 0.", Schema.Finite)
  ),
  deltaY: Schema.optionalKey(
    described("Vertical scroll delta in CSS pixels. Positive scrolls down. Defaults to 0.", Schema.Finite)
  ),
  selector: describedField(
    "Legacy CSS selector for a scrollable container. Omit to scroll the viewport.",
    Selector
  ),
  locator: describedField(
    "Playwright selector for a scrollable container. Omit to scroll the viewport.",
    Locator
  )
})
  .annotate({
    description: "Scrolls the viewport, or a locator/selector container. Provide deltaX, deltaY, or both."
  })
  .check(
    Schema.makeFilter((input) => {
      if (isAmbiguous(input)) return AMBIGUOUS
      return input.deltaX !== undefined || input.deltaY !== undefined || "Provide deltaX or deltaY."
    })
  )
export type PreviewAutomationScrollInput = typeof PreviewAutomationScrollInput.Type

export const PreviewAutomationEvaluateInput = Schema.Struct({
  ...target,
  expression: described(
    "JavaScript expression evaluated in the page's main frame, for example document.title or (() => ({href: location.href}))().",
    AsWritten.check(Schema.isMaxLength(64000))
  ),
  awaitPromise: Schema.optionalKey(described("Await a returned Promise. Defaults to true.", Schema.Boolean)),
  returnByValue: Schema.optionalKey(
    described(
      "Serialize and return the value instead of a remote object reference. Defaults to true.",
      Schema.Boolean
    )
  )
}).annotate({
  description:
    "Evaluates JavaScript in the page. Prefer snapshot and semantic actions; use evaluate for inspection or unsupported interactions."
})
export type PreviewAutomationEvaluateInput = typeof PreviewAutomationEvaluateInput.Type

export const PreviewAutomationWaitForInput = Schema.Struct({
  ...target,
  selector: describedField("Legacy CSS selector that must match an element. Prefer locator.", Selector),
  locator: describedField(
    "Playwright selector that must match an element, for example role=button[name='Send'].",
    Locator
  ),
  text: Schema.optionalKey(
    described("Case-sensitive substring that must appear in visible document text.", TrimmedNonEmptyString)
  ),
  urlIncludes: Schema.optionalKey(
    described("Substring that must appear in the current absolute URL.", TrimmedNonEmptyString)
  ),
  ...timeout
})
  .annotate({
    description:
      "Waits until all provided conditions match. Use after click/type when the page changes asynchronously."
  })
  .check(
    Schema.makeFilter((input) => {
      if (isAmbiguous(input)) return AMBIGUOUS
      const { selector, locator, text, urlIncludes } = input
      return (
        [selector, locator, text, urlIncludes].some((condition) => condition !== undefined) ||
        "Provide at least one wait condition."
      )
    })
  )
export type PreviewAutomationWaitForInput = typeof PreviewAutomationWaitForInput.Type
