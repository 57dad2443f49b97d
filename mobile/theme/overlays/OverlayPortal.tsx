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
  /** Until it closes, screen readers read nothing else. */
  readonly isModal?: boolean
}) {
  const [id] = useState(newOverlayId)
  useLayoutEffect(() => showOverlay(id, children, isModal))
  useLayoutEffect(() => () => removeOverlay(id), [id])
  return null
}

/** The app has exactly one. */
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
