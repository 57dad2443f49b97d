import { REGION_PARAMS, type RegionParams } from "../rules/regionalParameters"
import type { FieldHint, FieldHints, FieldOption } from "../scene"

export const REGION_OPTIONS: ReadonlyArray<FieldOption> = [
  ...Object.values(REGION_PARAMS).map(({ id, label }) => ({ value: id, label })),
  { value: "manual", label: "其他地区（手动填写）" }
]

/** A field that holds a figure of the chosen region, or what the user typed over it. */
interface RegionalFigure {
  readonly key: string
  readonly text: string
  /** True while the figure is the one from the region's data. */
  readonly auto: boolean
  readonly describeSource: (region: RegionParams) => string
  /** For a region without data, what the user has to look up. */
  readonly missing: string
}

/** Says under each figure where it comes from, or that it is still to be found. */
export const regionalFigureHints = (
  region: RegionParams | undefined,
  figures: ReadonlyArray<RegionalFigure>
): FieldHints => {
  const hints: { [key: string]: FieldHint } = {}
  for (const { key, text, auto, describeSource, missing } of figures) {
    if (region !== undefined)
      hints[key] = { text: auto ? describeSource(region) : "已手动覆盖", tone: "info" }
    else if (text.trim() === "") hints[key] = { text: missing, tone: "warning" }
  }
  return hints
}
