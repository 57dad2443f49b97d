import type { ReactNode } from "react"
import { Pressable, StyleSheet, View } from "react-native"
import { joinClasses } from "../joinClasses"

export interface DialogWindowProps {
  /** The back button, or Escape. */
  readonly onBack: () => void
  /** Names the dimmed screen, which then leads back too. Without it a touch beside the card does nothing. */
  readonly backdropLabel?: string | undefined
  /** Lies at the foot of the screen and not in its middle. */
  readonly isSheet?: boolean | undefined
  readonly className?: string | undefined
  readonly children: ReactNode
}

/** What both halves of a dialog window draw into it. */
export function DialogCard({ onBack, backdropLabel, isSheet, className, children }: DialogWindowProps) {
  return (
    <>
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
      {backdropLabel !== undefined && (
        // After the card, so that the keyboard's focus begins in the card.
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={backdropLabel}
          onPress={onBack}
          style={StyleSheet.absoluteFill}
        />
      )}
    </>
  )
}
