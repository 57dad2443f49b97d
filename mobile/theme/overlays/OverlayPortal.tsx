import { type ReactNode, useLayoutEffect, useState, useSyncExternalStore } from "react"
import { StyleSheet, View } from "react-native"
import {
  currentOverlays,
  newOverlayId,
  removeOverlay,
  showOverlay,
  subscribeToOverlays
} from "./overlayRegistry"

/**
 * Draws its children above every screen. They are mounted under the host, so they see none of the contexts between the
 * app's root and this place.
 */
export function OverlayPortal({
  children,
  isModal = false
}: {
  readonly children: ReactNode
  /** True if screen readers are to read nothing else until this closes. */
  readonly isModal?: boolean
}) {
  const [id] = useState(newOverlayId)
  useLayoutEffect(() => showOverlay(id, children, isModal))
  useLayoutEffect(() => () => removeOverlay(id), [id])
  return null
}

/** Draws the contents of all open `OverlayPortal`s. The app has exactly one host. */
export function OverlayPortalHost() {
  const overlays = useSyncExternalStore(subscribeToOverlays, currentOverlays)
  if (overlays.size === 0) return null
  return (
    <View pointerEvents="box-none" style={StyleSheet.absoluteFill}>
      {[...overlays].map(([id, { content }]) => (
        <View key={id} pointerEvents="box-none" style={StyleSheet.absoluteFill}>
          {content}
        </View>
      ))}
    </View>
  )
}
