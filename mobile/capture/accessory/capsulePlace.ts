import * as Atom from "effect/reactivity/Atom"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import {
  contentInsets,
  GLASS_TAB_BAR,
  glassTabBarGeometry,
  type Insets,
  type RailLayout,
  resolveShellLayout
} from "../../frame/shellLayout"

// There is one capsule. Screens only say where it has room, so that it is never in two places.

/** Over the bar of the main tabs, or beside the steward's button of a case. */
export type CaptureSlot = "tabs" | "case"

const claimsAtom = Atom.make<ReadonlyArray<{ readonly slot: CaptureSlot }>>([]).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:capture-slots")
)

/** For as long as the screen is looked at: the result gives the place back. */
export const claimCaptureSlot = (slot: CaptureSlot): (() => void) => {
  const claim = { slot }
  appAtomRegistry.update(claimsAtom, (claims) => [...claims, claim])
  return () => appAtomRegistry.update(claimsAtom, (claims) => claims.filter((each) => each !== claim))
}

/** That of the screen that came last. Null where no screen has one. */
export const captureSlotAtom = Atom.make((get) => get(claimsAtom).at(-1)?.slot ?? null).pipe(
  Atom.withLabel("mobile:capture-slot")
)

export const CAPSULE_HEIGHT = 50

const GAP = 8

/** Below the header of a screen that has no room for it: at the foot it would cover what is being written there. */
const HEADER_HEIGHT = 64

export const capsulePlace = (
  slot: CaptureSlot | null,
  width: number,
  window: Insets,
  rail: RailLayout | null
) => {
  const insets = slot === "tabs" ? contentInsets(window, rail) : window
  const { bottom, left, right } = glassTabBarGeometry(width, insets.bottom, insets)
  const { gap, height } = GLASS_TAB_BAR
  switch (slot) {
    case "tabs": {
      const hasBar = resolveShellLayout(width, insets).mode === "bottom-bar"
      return { left, right, bottom: hasBar ? bottom + height + GAP : bottom }
    }
    case "case":
      return { left, right: right + height + gap, bottom: bottom + (height - CAPSULE_HEIGHT) / 2 }
    case null:
      return { left, right, top: Math.max(window.top, 12) + HEADER_HEIGHT }
  }
}
