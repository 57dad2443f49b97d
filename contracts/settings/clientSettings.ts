import * as Schema from "effect/Schema"
import * as SchemaTransformation from "effect/SchemaTransformation"
import { BrowserProfile, BrowserProfileId, DEFAULT_BROWSER_PROFILE_ID } from "../preview/browserProfiles.ts"
import {
  DEFAULT_PREVIEW_APPEARANCE,
  DEFAULT_PREVIEW_ZOOM_FACTOR,
  FILL_PREVIEW_VIEWPORT,
  PreviewAppearancePreference,
  PreviewViewportSetting,
  PreviewZoomFactor
} from "../preview/previewDisplay.ts"
import { ProviderInstanceId } from "../providers/providerInstances.ts"
import { TrimmedNonEmptyString, withDefault } from "../schema.ts"
import { PullRequestMergeMethod } from "../sourceControl/pullRequests.ts"
import { SnapShotShortcut, SnapShotSound } from "./snapShotShortcut.ts"

export const TimestampFormat = Schema.Literals(["locale", "12-hour", "24-hour"])
export type TimestampFormat = typeof TimestampFormat.Type

export const DiffLayout = Schema.Literals(["stacked", "split"])
export type DiffLayout = typeof DiffLayout.Type

export const DiffColorScheme = Schema.Literals(["red-green", "blue-orange"])
export type DiffColorScheme = typeof DiffColorScheme.Type

export const SidebarProjectSortOrder = Schema.Literals(["updated_at", "created_at", "manual"])
export type SidebarProjectSortOrder = typeof SidebarProjectSortOrder.Type
export const DEFAULT_SIDEBAR_PROJECT_SORT_ORDER: SidebarProjectSortOrder = "updated_at"

export const SidebarThreadSortOrder = Schema.Literals(["updated_at", "created_at"])
export type SidebarThreadSortOrder = typeof SidebarThreadSortOrder.Type
export const DEFAULT_SIDEBAR_THREAD_SORT_ORDER: SidebarThreadSortOrder = "updated_at"

/** One group for a repository, one for each folder of it, or one for each project. */
export const SidebarProjectGroupingMode = Schema.Literals(["repository", "repository_path", "separate"])
export type SidebarProjectGroupingMode = typeof SidebarProjectGroupingMode.Type

export const EnvironmentIdentificationMode = Schema.Literals(["artwork", "pill", "none"])
export type EnvironmentIdentificationMode = typeof EnvironmentIdentificationMode.Type
export const DEFAULT_ENVIRONMENT_IDENTIFICATION_MODE: EnvironmentIdentificationMode = "artwork"

export const QuitConfirmationMode = Schema.Literals(["direct", "hold", "double-click"])
export type QuitConfirmationMode = typeof QuitConfirmationMode.Type

export const BROWSER_RECORDING_FRAME_RATES = [30, 60] as const
export const BrowserRecordingFrameRate = Schema.Literals(BROWSER_RECORDING_FRAME_RATES)
export type BrowserRecordingFrameRate = typeof BrowserRecordingFrameRate.Type
export const DEFAULT_BROWSER_RECORDING_FRAME_RATE: BrowserRecordingFrameRate = 30

export const BrowserLinkTarget = Schema.Literals(["system", "app"])
export type BrowserLinkTarget = typeof BrowserLinkTarget.Type
export const DEFAULT_BROWSER_LINK_TARGET: BrowserLinkTarget = "system"

export const DEFAULT_BROWSER_VIEWPORT = FILL_PREVIEW_VIEWPORT
export const DEFAULT_BROWSER_AUTO_SHOW_FLOATING_PREVIEW = true

const wholeNumber = (minimum: number, maximum: number) =>
  Schema.Int.check(Schema.isBetween({ minimum, maximum }))

export const MIN_SIDEBAR_THREAD_PREVIEW_COUNT = 1
export const MAX_SIDEBAR_THREAD_PREVIEW_COUNT = 15
export const SidebarThreadPreviewCount = wholeNumber(
  MIN_SIDEBAR_THREAD_PREVIEW_COUNT,
  MAX_SIDEBAR_THREAD_PREVIEW_COUNT
)
export type SidebarThreadPreviewCount = typeof SidebarThreadPreviewCount.Type

/** Percent. */
export const MIN_GLASS_OPACITY = 40
export const MAX_GLASS_OPACITY = 100
export const GlassOpacity = wholeNumber(MIN_GLASS_OPACITY, MAX_GLASS_OPACITY)
export type GlassOpacity = typeof GlassOpacity.Type

/** Percent. */
export const MIN_APPEARANCE_CONTRAST = 50
export const MAX_APPEARANCE_CONTRAST = 200
export const AppearanceContrast = wholeNumber(MIN_APPEARANCE_CONTRAST, MAX_APPEARANCE_CONTRAST)
export type AppearanceContrast = typeof AppearanceContrast.Type

export const MIN_PANEL_ANIMATION_DURATION_MS = 0
export const MAX_PANEL_ANIMATION_DURATION_MS = 400
export const PanelAnimationDurationMs = wholeNumber(
  MIN_PANEL_ANIMATION_DURATION_MS,
  MAX_PANEL_ANIMATION_DURATION_MS
)
export type PanelAnimationDurationMs = typeof PanelAnimationDurationMs.Type

export const MIN_INTERFACE_FONT_SIZE = 12
export const MAX_INTERFACE_FONT_SIZE = 20
export const DEFAULT_INTERFACE_FONT_SIZE = 16
export const InterfaceFontSize = wholeNumber(MIN_INTERFACE_FONT_SIZE, MAX_INTERFACE_FONT_SIZE)
export type InterfaceFontSize = typeof InterfaceFontSize.Type

export const MIN_PROMPT_FONT_SIZE = 12
export const MAX_PROMPT_FONT_SIZE = 20
export const DEFAULT_PROMPT_FONT_SIZE = 14
export const PromptFontSize = wholeNumber(MIN_PROMPT_FONT_SIZE, MAX_PROMPT_FONT_SIZE)
export type PromptFontSize = typeof PromptFontSize.Type

export const MIN_CODE_FONT_SIZE = 10
export const MAX_CODE_FONT_SIZE = 18
export const DEFAULT_CODE_FONT_SIZE = 13
export const CodeFontSize = wholeNumber(MIN_CODE_FONT_SIZE, MAX_CODE_FONT_SIZE)
export type CodeFontSize = typeof CodeFontSize.Type

export const MIN_TERMINAL_FONT_SIZE = 8
export const MAX_TERMINAL_FONT_SIZE = 20
export const TerminalFontSize = wholeNumber(MIN_TERMINAL_FONT_SIZE, MAX_TERMINAL_FONT_SIZE)
export type TerminalFontSize = typeof TerminalFontSize.Type

/** The name of a font. Empty: the font of the design. */
export const FontFamilyPreference = Schema.String.check(Schema.isMaxLength(200))
export type FontFamilyPreference = typeof FontFamilyPreference.Type

export const LoadBalancingWeights = Schema.Record(TrimmedNonEmptyString, wholeNumber(0, 100))
export type LoadBalancingWeights = typeof LoadBalancingWeights.Type

/** Older documents have a boolean here: whether to confirm at all. It is read as a mode, and written as one. */
const StoredQuitConfirmation = Schema.Union([
  QuitConfirmationMode,
  Schema.Boolean.pipe(
    Schema.decodeTo(
      QuitConfirmationMode,
      SchemaTransformation.transform({
        decode: (confirm): QuitConfirmationMode => (confirm ? "hold" : "direct"),
        encode: (mode) => mode !== "direct"
      })
    )
  )
])

const FavoriteModel = Schema.Struct({ provider: ProviderInstanceId, model: TrimmedNonEmptyString })

const ProviderModelPreferences = Schema.Struct({
  hiddenModels: withDefault(Schema.Array(Schema.String), []),
  modelOrder: withDefault(Schema.Array(Schema.String), [])
})

/** What a client of the desktop program keeps for itself. An empty object is a whole document. */
export const ClientSettingsSchema = Schema.Struct({
  diffColorScheme: withDefault(DiffColorScheme, "red-green"),
  loadBalancingEnabled: withDefault(Schema.Boolean, false),
  loadBalancingWeights: withDefault(LoadBalancingWeights, {}),
  appearanceContrast: withDefault(AppearanceContrast, 100),
  panelAnimationDurationMs: withDefault(PanelAnimationDurationMs, 0),
  browserDefaultViewport: withDefault(PreviewViewportSetting, DEFAULT_BROWSER_VIEWPORT),
  browserDefaultZoomFactor: withDefault(PreviewZoomFactor, DEFAULT_PREVIEW_ZOOM_FACTOR),
  browserDefaultAppearance: withDefault(PreviewAppearancePreference, DEFAULT_PREVIEW_APPEARANCE),
  browserRecordingFrameRate: withDefault(BrowserRecordingFrameRate, DEFAULT_BROWSER_RECORDING_FRAME_RATE),
  browserLinkTarget: withDefault(BrowserLinkTarget, DEFAULT_BROWSER_LINK_TARGET),
  browserAutoShowFloatingPreview: withDefault(Schema.Boolean, DEFAULT_BROWSER_AUTO_SHOW_FLOATING_PREVIEW),
  browserProfiles: withDefault(Schema.Array(BrowserProfile), []),
  browserDefaultProfileId: withDefault(BrowserProfileId, DEFAULT_BROWSER_PROFILE_ID),
  confirmQuit: withDefault(StoredQuitConfirmation, "hold"),
  confirmThreadArchive: withDefault(Schema.Boolean, false),
  confirmThreadDelete: withDefault(Schema.Boolean, true),
  confirmThreadUnpin: withDefault(Schema.Boolean, false),
  dismissedProviderUpdateNotificationKeys: withDefault(Schema.Array(TrimmedNonEmptyString), []),
  diffIgnoreWhitespace: withDefault(Schema.Boolean, true),
  diffLayout: withDefault(DiffLayout, "stacked"),
  environmentIdentificationMode: withDefault(
    EnvironmentIdentificationMode,
    DEFAULT_ENVIRONMENT_IDENTIFICATION_MODE
  ),
  glassOpacity: withDefault(GlassOpacity, 80),
  fontSizeInterface: withDefault(InterfaceFontSize, DEFAULT_INTERFACE_FONT_SIZE),
  fontSizePrompt: withDefault(PromptFontSize, DEFAULT_PROMPT_FONT_SIZE),
  fontSizeCode: withDefault(CodeFontSize, DEFAULT_CODE_FONT_SIZE),
  fontSizeTerminal: withDefault(TerminalFontSize, 12),
  fontFamilyCode: withDefault(FontFamilyPreference, ""),
  fontFamilyComposer: withDefault(FontFamilyPreference, ""),
  fontFamilySans: withDefault(FontFamilyPreference, ""),
  fontFamilyTerminal: withDefault(FontFamilyPreference, ""),
  fontSmoothing: withDefault(Schema.Boolean, true),
  onboardingCompletedAt: withDefault(Schema.NullOr(Schema.String), null),
  favorites: withDefault(Schema.Array(FavoriteModel), []),
  providerModelPreferences: withDefault(Schema.Record(ProviderInstanceId, ProviderModelPreferences), {}),
  pullRequestMergeMethodOverrides: withDefault(
    Schema.Record(TrimmedNonEmptyString, PullRequestMergeMethod),
    {}
  ),
  planModeEnabled: withDefault(Schema.Boolean, false),
  contextWindowMeterEnabled: withDefault(Schema.Boolean, false),
  composerCollapseOnScroll: withDefault(Schema.Boolean, true),
  proactivePanelsEnabled: withDefault(Schema.Boolean, false),
  showSkillsInSlashMenu: withDefault(Schema.Boolean, true),
  legacySidebarEnabled: withDefault(Schema.Boolean, false),
  sidebarProjectGroupingMode: withDefault(SidebarProjectGroupingMode, "repository"),
  /** The grouping of single projects. A key is an environment id, a colon and a normalised workspace root. */
  sidebarProjectGroupingOverrides: withDefault(
    Schema.Record(TrimmedNonEmptyString, SidebarProjectGroupingMode),
    {}
  ),
  sidebarProjectSortOrder: withDefault(SidebarProjectSortOrder, DEFAULT_SIDEBAR_PROJECT_SORT_ORDER),
  sidebarThreadSortOrder: withDefault(SidebarThreadSortOrder, DEFAULT_SIDEBAR_THREAD_SORT_ORDER),
  sidebarThreadPreviewCount: withDefault(SidebarThreadPreviewCount, 6),
  timestampFormat: withDefault(TimestampFormat, "locale"),
  snapShotEnabled: withDefault(Schema.Boolean, false),
  snapShotIncludeAccessibility: withDefault(Schema.Boolean, true),
  snapShotShortcut: withDefault(SnapShotShortcut, { kind: "both-shift-keys" }),
  snapShotPlaySound: withDefault(Schema.Boolean, true),
  snapShotSound: withDefault(SnapShotSound, "soft-pop"),
  snapShotFlash: withDefault(Schema.Boolean, true),
  snapShotAnimations: withDefault(Schema.Boolean, true),
  wordWrap: withDefault(Schema.Boolean, true)
})
export type ClientSettings = typeof ClientSettingsSchema.Type
