import * as Schema from "effect/Schema"
import { KeybindingShortcut } from "./keybindings.ts"

export const SNAP_SHOT_MODIFIERS = ["shift", "meta", "control", "alt"] as const
export const SnapShotModifier = Schema.Literals(SNAP_SHOT_MODIFIERS)
export type SnapShotModifier = typeof SnapShotModifier.Type

export const SnapShotSound = Schema.Literals(["soft-pop", "camera-shutter"])
export type SnapShotSound = typeof SnapShotSound.Type

export const SnapShotKeyChord = KeybindingShortcut.check(
  Schema.makeFilter(
    ({ metaKey, ctrlKey, shiftKey, altKey, modKey }) =>
      metaKey || ctrlKey || shiftKey || altKey || modKey || "Snapshot shortcut requires a modifier."
  )
)
export type SnapShotKeyChord = typeof SnapShotKeyChord.Type

const BothShiftKeys = Schema.Struct({ kind: Schema.Literal("both-shift-keys") })
const ModifierPair = Schema.Struct({ kind: Schema.Literal("modifier-pair"), modifier: SnapShotModifier })

/** The two keys of one modifier together, or an ordinary shortcut. */
export const SnapShotShortcut = Schema.Union([BothShiftKeys, ModifierPair, SnapShotKeyChord])
export type SnapShotShortcut = typeof SnapShotShortcut.Type

export type SnapShotModifierPairShortcut = typeof BothShiftKeys.Type | typeof ModifierPair.Type

export const isModifierPairShortcut = (
  shortcut: SnapShotShortcut
): shortcut is SnapShotModifierPairShortcut => "kind" in shortcut

export const snapShotShortcutModifierPair = (shortcut: SnapShotModifierPairShortcut): SnapShotModifier =>
  shortcut.kind === "both-shift-keys" ? "shift" : shortcut.modifier

const APPLE_KEY_NAMES = { shift: "Shift", meta: "Command", control: "Control", alt: "Option" } as const
const OTHER_KEY_NAMES = { shift: "Shift", meta: "Super", control: "Ctrl", alt: "Alt" } as const

export const snapShotModifierPairLabel = (modifier: SnapShotModifier, appleKeyNames: boolean): string => {
  const name = (appleKeyNames ? APPLE_KEY_NAMES : OTHER_KEY_NAMES)[modifier]
  return `${name} + ${name}`
}
