import * as Schema from "effect/Schema"
import { IsoDateTime, NonNegativeInt, PositiveInt, Tree, TrimmedString, textUpTo } from "../schema.ts"

export const SNAP_SHOT_ACCESSIBLE_TEXT_MAX_CHARS = 32_000
export const SNAP_SHOT_ACCESSIBILITY_MAX_NODES = 10_000
export const SNAP_SHOT_ACCESSIBILITY_MAX_SERIALIZED_CHARS = 32_000

const AccessibilityNodeFields = {
  role: textUpTo(100),
  name: Schema.optionalKey(textUpTo(1000)),
  value: Schema.optionalKey(textUpTo(8000)),
  description: Schema.optionalKey(textUpTo(2000)),
  /** The element's place, in the coordinate space of the captured image. */
  bounds: Schema.NullOr(
    Schema.Struct({ x: NonNegativeInt, y: NonNegativeInt, width: PositiveInt, height: PositiveInt })
  ),
  state: Schema.optionalKey(
    Schema.Struct({
      active: Schema.optionalKey(Schema.Boolean),
      busy: Schema.optionalKey(Schema.Boolean),
      checked: Schema.optionalKey(Schema.Literals(["on", "off", "mixed"])),
      editable: Schema.optionalKey(Schema.Boolean),
      enabled: Schema.optionalKey(Schema.Boolean),
      expanded: Schema.optionalKey(Schema.Boolean),
      focused: Schema.optionalKey(Schema.Boolean),
      selected: Schema.optionalKey(Schema.Boolean),
      visible: Schema.optionalKey(Schema.Boolean)
    })
  ),
  actions: Schema.optionalKey(Schema.Array(textUpTo(100)).check(Schema.isMaxLength(32)))
}

type NodeFields = Schema.Struct<typeof AccessibilityNodeFields>

export interface SnapShotAccessibilityNode extends Schema.Schema.Type<NodeFields> {
  readonly children: ReadonlyArray<SnapShotAccessibilityNode>
}
interface EncodedNode extends Schema.Codec.Encoded<NodeFields> {
  readonly children: ReadonlyArray<EncodedNode>
}

/** One element of a captured window. */
export const SnapShotAccessibilityNode = Schema.Struct({
  ...AccessibilityNodeFields,
  children: Schema.Array(
    Schema.suspend((): Schema.Codec<SnapShotAccessibilityNode, EncodedNode> => SnapShotAccessibilityNode)
  ).check(Schema.isMaxLength(SNAP_SHOT_ACCESSIBILITY_MAX_NODES))
})

const FlatText = Schema.Struct({
  format: Schema.Literal("flat-text"),
  text: textUpTo(SNAP_SHOT_ACCESSIBLE_TEXT_MAX_CHARS),
  truncated: Schema.Boolean
})

const ElementTree = Schema.Struct({
  format: Schema.Literal("element-tree"),
  coordinateSpace: Schema.Literal("captured-image"),
  imageSize: Schema.Struct({ width: PositiveInt, height: PositiveInt }),
  truncated: Schema.Boolean,
  root: SnapShotAccessibilityNode
})

const hasMoreNodesThan = (root: SnapShotAccessibilityNode, limit: number): boolean => {
  const waiting = [root]
  for (let count = 1; waiting.length > 0; count++) {
    if (count > limit) return true
    waiting.push(...waiting.pop()!.children)
  }
  return false
}

/** What a screen reader would have found in a captured window. */
export const SnapShotAccessibility = Tree(
  Schema.Union([FlatText, ElementTree]).check(
    Schema.makeFilter((accessibility) => {
      if (accessibility.format === "flat-text") return undefined
      if (hasMoreNodesThan(accessibility.root, SNAP_SHOT_ACCESSIBILITY_MAX_NODES)) {
        return `Accessibility trees must not exceed ${SNAP_SHOT_ACCESSIBILITY_MAX_NODES} nodes.`
      }
      if (JSON.stringify(accessibility).length > SNAP_SHOT_ACCESSIBILITY_MAX_SERIALIZED_CHARS) {
        return `Accessibility trees must not exceed ${SNAP_SHOT_ACCESSIBILITY_MAX_SERIALIZED_CHARS} serialized characters.`
      }
      return undefined
    })
  )
)
export type SnapShotAccessibility = typeof SnapShotAccessibility.Type

/** Where an image came from, when it shows a window of the user's desktop. */
export const SnapShotSource = Schema.Struct({
  kind: Schema.Literal("snap-shot"),
  capturedAt: IsoDateTime,
  appName: textUpTo(255),
  windowTitle: TrimmedString.check(Schema.isMaxLength(1000)),
  accessibleText: Schema.optionalKey(textUpTo(SNAP_SHOT_ACCESSIBLE_TEXT_MAX_CHARS)),
  accessibility: Schema.optionalKey(SnapShotAccessibility),
  appIdentifier: Schema.optionalKey(textUpTo(255)),
  appIconDataUrl: Schema.optionalKey(textUpTo(100_000).check(Schema.isPattern(/^data:image\/png;base64,/i)))
})
export type SnapShotSource = typeof SnapShotSource.Type
