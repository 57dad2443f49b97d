import { ModalDialog } from "../../platform/screen/modalDialog.web"
import { joinClasses } from "../joinClasses"
import { useIsSeen } from "../navigation/useIsSeen"
import { useWayBackInside, WayBackContext } from "../navigation/wayBack"
import { Backdrop } from "./Backdrop"
import { useCoversScreens } from "./coveredScreens"
import type { ModalWindowProps } from "./ModalWindow"

function ShownWindow({ onBack, backdropLabel, isInstant, className, children }: ModalWindowProps) {
  useCoversScreens()
  const { goBack, listen } = useWayBackInside(onBack)
  return (
    <ModalDialog
      onBack={goBack}
      className={joinClasses(
        "fixed inset-0 m-0 flex h-dvh max-h-none w-full max-w-none flex-col bg-backdrop backdrop:bg-transparent",
        !isInstant && "transition-opacity duration-150 starting:opacity-0",
        className
      )}
    >
      <WayBackContext value={listen}>{children}</WayBackContext>
      <Backdrop label={backdropLabel} onPress={onBack} />
    </ModalDialog>
  )
}

/**
 * The window closes while its screen is covered: the browser would hide the dialog, but still keep everything else from being
 * pressed.
 */
export function ModalWindow(props: ModalWindowProps) {
  return useIsSeen() && <ShownWindow {...props} />
}
