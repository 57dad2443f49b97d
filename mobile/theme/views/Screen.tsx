import { type ReactElement, type ReactNode, useEffect } from "react"
import { Keyboard, type RefreshControlProps, View } from "react-native"
import { KeyboardAwareScrollView } from "../../platform/screen/keyboardAwareScroll"
import { outOfReach } from "../../platform/screen/outOfReach"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useGoBack } from "../navigation/useGoBack"
import { AndroidScreenHeader, type ScreenHeaderProps } from "./ScreenHeader"

/** The widest column whose lines are still easy to read. */
export const READING_WIDTH = "w-full max-w-[720px] self-center"

/** `READING_WIDTH` with margins of 16 within it. */
export const PAGE_WIDTH = "w-full max-w-[752px] self-center"

type HeaderProps = Partial<Pick<ScreenHeaderProps, "actions" | "subtitle" | "title">>

interface ScreenProps extends HeaderProps {
  readonly refreshControl?: ReactElement<RefreshControlProps> | undefined
  /** Shown below the part that scrolls. It has to keep clear of the screen's edge itself. */
  readonly foot?: ReactNode
  /** True while what was entered is being sent: a change now would not reach the computer. The header and `foot` still work. */
  readonly isLocked?: boolean
  readonly children: ReactNode
}

function Header({ title, ...header }: HeaderProps) {
  const goBack = useGoBack()
  return title === undefined ? null : <AndroidScreenHeader title={title} onBack={goBack} {...header} />
}

/** A page that scrolls. Without a title it has no header: the route shows its own. */
export function Screen({ children, foot, isLocked = false, refreshControl, ...header }: ScreenProps) {
  const { bottom } = useSafeAreaInsets()
  useEffect(() => {
    // A field that has the focus would still take letters.
    if (isLocked) Keyboard.dismiss()
  }, [isLocked])
  return (
    <View className="flex-1 bg-screen">
      <Header {...header} />
      <KeyboardAwareScrollView
        bottomOffset={72}
        {...(refreshControl && { refreshControl })}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{
          paddingHorizontal: 16,
          paddingTop: 8,
          paddingBottom: (foot ? 0 : bottom) + 24
        }}
      >
        <View className={`${READING_WIDTH} gap-4`} {...outOfReach(isLocked)}>
          {children}
        </View>
      </KeyboardAwareScrollView>
      {foot}
    </View>
  )
}
