// The drawer lies below the screen, which slides away from it to the right. How far it is open goes from 0 to 1.

const DRAWER_CARD_RADIUS = 58
const DRAWER_CONTENT_FADE = 0.55
export const DRAWER_CARD_EDGE = { light: "rgba(0,0,0,0.14)", dark: "rgba(255,255,255,0.10)" } as const
/** By which share of its width the closed drawer lies further left. */
const DRAWER_PARALLAX = 0.3
const DRAWER_PANEL_MIN_OPACITY = 0.4

/** The speed of a finger, in points a second, above which its direction alone decides. */
const FLING = 500

export const drawerWidthIn = (windowWidth: number): number => Math.min(340, Math.round(windowWidth * 0.73))

export const clampDrawerProgress = (value: number): number => {
  "worklet"
  return Math.max(0, Math.min(1, value))
}

/** Whether a closed drawer that is let go here opens. */
export const shouldOpenDrawer = (progress: number, velocityX: number): boolean => {
  "worklet"
  return velocityX > FLING || progress > 0.4
}

/** Whether an open drawer that is let go here stays open. */
export const shouldKeepDrawerOpen = (progress: number, velocityX: number): boolean => {
  "worklet"
  return velocityX >= -FLING && progress >= 0.6
}

/** A second tap on the button that opens the drawer must not close it again. */
export const shouldInterceptDrawerScrim = (isOpen: boolean, progress: number): boolean => {
  "worklet"
  return isOpen && progress > 0.01
}

export const shouldToggleDrawerOpen = (progress: number): boolean => progress < 0.5

export const drawerContentFrame = (progress: number, drawerWidth: number) => {
  "worklet"
  const open = clampDrawerProgress(progress)
  return {
    translateX: open * drawerWidth,
    borderRadius: open * DRAWER_CARD_RADIUS,
    contentOpacity: 1 - DRAWER_CONTENT_FADE * open,
    edgeOpacity: open
  }
}

export const drawerPanelFrame = (progress: number, drawerWidth: number) => {
  "worklet"
  const open = clampDrawerProgress(progress)
  return {
    translateX: (open - 1) * drawerWidth * DRAWER_PARALLAX,
    opacity: DRAWER_PANEL_MIN_OPACITY + (1 - DRAWER_PANEL_MIN_OPACITY) * open
  }
}

/** Converts the speed of a finger into that of the drawer's progress. */
export const drawerProgressVelocity = (velocityX: number, drawerWidth: number): number => {
  "worklet"
  return velocityX / Math.max(drawerWidth, 1)
}
