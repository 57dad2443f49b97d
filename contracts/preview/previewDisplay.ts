import * as Schema from "effect/Schema"

export const PREVIEW_VIEWPORT_MIN_DIMENSION = 240
export const PREVIEW_VIEWPORT_MAX_DIMENSION = 3840
export const PREVIEW_VIEWPORT_MAX_AREA = 3840 * 2160

export const PREVIEW_VIEWPORT_PRESET_IDS = [
  "iphone-se",
  "iphone-xr",
  "iphone-12-pro",
  "iphone-14-pro-max",
  "pixel-7",
  "samsung-galaxy-s8-plus",
  "samsung-galaxy-s20-ultra",
  "ipad-mini",
  "ipad-air",
  "ipad-pro",
  "surface-pro-7",
  "surface-duo",
  "galaxy-z-fold-5",
  "asus-zenbook-fold",
  "samsung-galaxy-a51-71",
  "nest-hub",
  "nest-hub-max"
] as const

export const PreviewViewportPresetId = Schema.Literals(PREVIEW_VIEWPORT_PRESET_IDS)
export type PreviewViewportPresetId = typeof PreviewViewportPresetId.Type

const Dimension = Schema.Int.check(
  Schema.isBetween({ minimum: PREVIEW_VIEWPORT_MIN_DIMENSION, maximum: PREVIEW_VIEWPORT_MAX_DIMENSION })
)
const size = { width: Dimension, height: Dimension }

const isWithinArea = Schema.makeFilter(
  ({ width, height }: { readonly width: number; readonly height: number }) =>
    width * height <= PREVIEW_VIEWPORT_MAX_AREA ||
    `Viewport area must not exceed ${PREVIEW_VIEWPORT_MAX_AREA} pixels.`
)

/** The size of a page in CSS pixels. */
export const PreviewViewportSize = Schema.Struct(size).check(isWithinArea)
export type PreviewViewportSize = typeof PreviewViewportSize.Type

/** Sizes that a tab may still hold, though agents are no longer offered them. */
const FURTHER_PRESET_IDS = [
  "desktop-1920x1080",
  "desktop-1440x900",
  "laptop-1366x768",
  "laptop-1280x800",
  "ipad-pro-11",
  "iphone-15-pro",
  "pixel-8",
  "galaxy-s24"
] as const

/** With "fill" the page takes the size of its panel. */
export const PreviewViewportSetting = Schema.Union([
  Schema.TaggedStruct("fill", {}),
  Schema.TaggedStruct("freeform", size).check(isWithinArea),
  Schema.TaggedStruct("preset", {
    ...size,
    presetId: Schema.Literals([...PREVIEW_VIEWPORT_PRESET_IDS, ...FURTHER_PRESET_IDS])
  }).check(isWithinArea)
])
export type PreviewViewportSetting = typeof PreviewViewportSetting.Type
export const FILL_PREVIEW_VIEWPORT = { _tag: "fill" } as const satisfies PreviewViewportSetting

export const PREVIEW_ZOOM_LEVELS = [
  0.25, 0.33, 0.5, 0.67, 0.75, 0.8, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2, 2.5, 3, 4, 5
] as const

export const PreviewZoomFactor = Schema.Literals(PREVIEW_ZOOM_LEVELS)
export type PreviewZoomFactor = typeof PreviewZoomFactor.Type
export const DEFAULT_PREVIEW_ZOOM_FACTOR: PreviewZoomFactor = 1

export const PreviewAppearancePreference = Schema.Literals(["system", "light", "dark"])
export type PreviewAppearancePreference = typeof PreviewAppearancePreference.Type
export const DEFAULT_PREVIEW_APPEARANCE: PreviewAppearancePreference = "system"
