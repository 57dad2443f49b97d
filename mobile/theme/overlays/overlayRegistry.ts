import { makeListeners } from "@quarnix/shared/listeners"
import type { ReactNode } from "react"

interface Overlay {
  readonly content: ReactNode
  /** True if nothing below can be used until this closes. */
  readonly isModal: boolean
}

/** What is drawn above all screens, oldest first. An entry keeps its place while its content changes. */
type Overlays = ReadonlyMap<number, Overlay>

let overlays: Overlays = new Map()
let lastId = 0
const { subscribe, tell } = makeListeners()

const change = (next: Overlays) => {
  overlays = next
  tell()
}

export const newOverlayId = (): number => ++lastId

export const showOverlay = (id: number, content: ReactNode, isModal = false): void => {
  // Portals call this after every drawing, and the same content must not be drawn again.
  if (overlays.has(id) && overlays.get(id)?.content === content) return
  change(new Map(overlays).set(id, { content, isModal }))
}

export const removeOverlay = (id: number): void =>
  change(new Map([...overlays].filter(([shown]) => shown !== id)))

export const currentOverlays = (): Overlays => overlays

export const isOverlayModal = (): boolean => [...overlays.values()].some(({ isModal }) => isModal)

export const subscribeToOverlays = subscribe
