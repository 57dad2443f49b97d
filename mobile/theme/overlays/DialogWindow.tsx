import { View } from "react-native"
import { joinClasses } from "../joinClasses"
import { ModalWindow, type ModalWindowProps } from "./ModalWindow"

interface DialogWindowProps extends Omit<ModalWindowProps, "isInstant"> {
  /** True for a card at the foot of the screen, false for one in its middle. */
  readonly isSheet?: boolean | undefined
}

/** A card over the dimmed screen, for as long as it is mounted. */
export function DialogWindow({ isSheet, className, children, ...window }: DialogWindowProps) {
  return (
    <ModalWindow
      {...window}
      className={joinClasses("items-center justify-center px-8", isSheet && "justify-end px-0")}
    >
      <View
        accessibilityViewIsModal
        className={joinClasses(
          "z-10 w-full max-w-[420px] rounded-[24px] bg-card pt-5 pb-4",
          isSheet && "max-w-[560px] rounded-b-none",
          className
        )}
      >
        {children}
      </View>
    </ModalWindow>
  )
}
