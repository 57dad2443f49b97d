import type { ReactNode } from "react"
import { BlurTarget } from "../../platform/screen/blur"
import { appBlurTargetRef } from "../glass/blurTarget"
import { SecondTapCatcher } from "./SecondTapCatcher"
import { ConfirmDialogHost } from "./ConfirmDialogHost"
import { OverlayPortalHost } from "./OverlayPortal"
import { TextInputDialogHost } from "./TextInputDialogHost"
import { TopToastHost } from "./TopToastHost"

/** The app's screens, and above them what any place in the app may show: questions, menus, toasts. */
export function AppLayers({ children }: { readonly children: ReactNode }) {
  return (
    <>
      <BlurTarget ref={appBlurTargetRef} style={{ flex: 1 }}>
        {children}
        <ConfirmDialogHost />
        <TextInputDialogHost />
      </BlurTarget>
      <SecondTapCatcher />
      <OverlayPortalHost />
      <TopToastHost />
    </>
  )
}
