import { makeListeners } from "@quarnix/shared/listeners"
import type { ReactNode } from "react"

/** What is drawn above all screens, oldest first. An entry keeps its place while its content changes. */
type Overlays = ReadonlyMap<number, ReactNode>

let overlays: Overlays = new Map()
let lastId = 0
const { subscribe, tell } = makeListeners()

const change = (next: Overlays) => {
  overlays = next
  tell()
}

export const newOverlayId = (): number => ++lastId

export const showOverlay = (id: number, content: ReactNode): void => {
  // Portals call this after every drawing, and the same content must not be drawn again.
  if (overlays.has(id) && overlays.get(id) === content) return
  change(new Map(overlays).set(id, content))
}

export const removeOverlay = (id: number): void =>
  change(new Map([...overlays].filter(([shown]) => shown !== id)))

export const currentOverlays = (): Overlays => overlays

export const subscribeToOverlays = subscribe
