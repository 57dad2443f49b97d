import { type ReactNode, useSyncExternalStore } from "react"
import { BlurTarget } from "../../platform/screen/blur"
import { appBlurTargetRef } from "../glass/blurTarget"
import { PressGuard } from "../presses/PressGuard"
import { ConfirmDialogHost } from "./ConfirmDialogHost"
import { MenuTouchBlocker } from "./MenuTouchBlocker"
import { OverlayPortalHost } from "./OverlayPortal"
import { isOverlayModal, subscribeToOverlays } from "./overlayRegistry"
import { TextInputDialogHost } from "./TextInputDialogHost"
import { TopToastHost } from "./TopToastHost"

/** The app's screens, and above them what any place in the app may show: questions, menus, toasts. */
export function AppLayers({ children }: { readonly children: ReactNode }) {
  const isCovered = useSyncExternalStore(subscribeToOverlays, isOverlayModal)
  return (
    <PressGuard>
      <BlurTarget ref={appBlurTargetRef} aria-hidden={isCovered} style={{ flex: 1 }}>
        {children}
        <ConfirmDialogHost />
        <TextInputDialogHost />
      </BlurTarget>
      <MenuTouchBlocker />
      <OverlayPortalHost />
      <TopToastHost />
    </PressGuard>
  )
}
