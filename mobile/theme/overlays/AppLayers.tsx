import { type ReactNode, useSyncExternalStore } from "react"
import { BlurTarget } from "../../platform/screen/blur"
import { appBlurTargetRef } from "../glass/blurTarget"
import { PressGuard } from "../presses/PressGuard"
import { MenuTouchBlocker } from "./MenuTouchBlocker"
import { OverlayPortalHost } from "./OverlayPortal"
import { isOverlayModal, subscribeToOverlays } from "./overlayRegistry"
import { TopToastHost } from "./TopToastHost"

/** The app's screens, and above them what any place in the app may show: menus, toasts. */
export function AppLayers({ children }: { readonly children: ReactNode }) {
  const isCovered = useSyncExternalStore(subscribeToOverlays, isOverlayModal)
  return (
    <PressGuard>
      <BlurTarget ref={appBlurTargetRef} aria-hidden={isCovered} style={{ flex: 1 }}>
        {children}
      </BlurTarget>
      <MenuTouchBlocker />
      <OverlayPortalHost />
      <TopToastHost />
    </PressGuard>
  )
}
