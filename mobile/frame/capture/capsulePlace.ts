import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import {
  contentInsets,
  GLASS_TAB_BAR,
  glassTabBarGeometry,
  type Insets,
  type RailLayout,
  resolveShellLayout,
  type SideInsets,
  twoPaneLeftWidth
} from "../shellLayout"

// There is one capsule for the spoken note. Screens only say where it has room, so that it is never in two places.

/**
 * Where the capsule stands: over the bar of the main tabs, on that of the conversations, or beside the steward's button of a
 * case.
 */
export type CaptureSlot = "tabs" | "chats" | "case"

const claimsAtom = Atom.make<ReadonlyArray<{ readonly slot: CaptureSlot }>>([]).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:capture-slots")
)

/** To be called while the screen is focused. The returned function gives the place back. */
export const claimCaptureSlot = (slot: CaptureSlot): (() => void) => {
  const claim = { slot }
  appAtomRegistry.update(claimsAtom, (claims) => [...claims, claim])
  return () => appAtomRegistry.update(claimsAtom, (claims) => claims.filter((each) => each !== claim))
}

/** The place on the screen that was focused last. Null if it has none. */
export const captureSlotAtom = Atom.make((get) => get(claimsAtom).at(-1)?.slot ?? null).pipe(
  Atom.withLabel("mobile:capture-slot")
)

export const CAPSULE_HEIGHT = 50

const GAP = 8

/**
 * The capsule stands below the header of a screen that has no room for it: at the foot it would cover what is being written
 * there.
 */
const HEADER_HEIGHT = 64

interface CapsulePlace extends SideInsets {
  readonly top?: number
  readonly bottom?: number
}

export const capsulePlace = (
  slot: CaptureSlot | null,
  width: number,
  window: Insets,
  rail: RailLayout | null
): CapsulePlace => {
  const isOnTabs = slot === "tabs" || slot === "chats"
  const insets = isOnTabs ? contentInsets(window, rail) : window
  const { bottom, left, right } = glassTabBarGeometry(width, insets.bottom, insets)
  const { gap, height } = GLASS_TAB_BAR
  const { mode, panes } = resolveShellLayout(width, insets)
  const belowHeader = { left, right, top: Math.max(window.top, 12) + HEADER_HEIGHT }
  switch (slot) {
    case "tabs":
      return { left, right, bottom: mode === "bottom-bar" ? bottom + height + GAP : bottom }
    case "chats": {
      if (panes === "single") return belowHeader
      // The capsule floats over the list, which moves below it.
      const endOfList = insets.left + twoPaneLeftWidth(rail)
      return { left: insets.left + gap, right: width - endOfList + gap, bottom }
    }
    case "case":
      return { left, right: right + height + gap, bottom: bottom + (height - CAPSULE_HEIGHT) / 2 }
    case null:
      return belowHeader
  }
}
