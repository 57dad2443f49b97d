import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from "react"
import { Pressable, View } from "react-native"
import { GestureDetector, usePanGesture } from "react-native-gesture-handler"
import Animated, { useAnimatedStyle, useSharedValue, withSpring } from "react-native-reanimated"
import { scheduleOnRN } from "react-native-worklets"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { SymbolView } from "../icons/SymbolView"
import { AppText } from "../text/AppText"
import { SheetScrollContext } from "./ComposerSheetScrollView"
import { ModalWindow } from "./ModalWindow"

interface ComposerBottomSheetProps {
  readonly visible: boolean
  readonly title: string
  /** A leading title has no close button beside it. */
  readonly titleAlign?: "leading" | undefined
  /** Shown at the right end of a centred header. */
  readonly headerRight?: ReactNode
  readonly onClose: () => void
  /** Given for an inner page of the sheet: the button in the header then leads back and does not close the sheet. */
  readonly onBack?: (() => void) | undefined
  /** Called once after each closing, when the sheet has left the screen and can no longer cover what is opened next. */
  readonly onDismissed?: (() => void) | undefined
  readonly instantDismiss?: boolean | undefined
  readonly children: ReactNode
}

/** How long it takes until the sheet has left the screen. "fading" is the time that the system takes to fade a window out. */
const DISMISS_MS = { fading: 300, instant: 50 }

const FAR_ENOUGH = 120
const FAST_ENOUGH = 900

function HeaderButton({ onBack, onClose }: Pick<ComposerBottomSheetProps, "onBack" | "onClose">) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={onBack ? "返回" : "关闭"}
      hitSlop={2}
      onPress={onBack ?? onClose}
      className="h-10 w-10 items-center justify-center rounded-full border border-border-subtle bg-card active:bg-subtle"
    >
      <SymbolView
        name={onBack ? "chevron.left" : "xmark"}
        size={onBack ? 18 : 20}
        tintColorClassName="accent-icon"
      />
    </Pressable>
  )
}

function Header({ headerRight, onBack, onClose, title, titleAlign }: ComposerBottomSheetProps) {
  if (titleAlign === "leading") {
    return (
      <AppText accessibilityRole="header" numberOfLines={1} className="font-orvel-bold text-xl">
        {title}
      </AppText>
    )
  }
  return (
    <View className="min-h-11 flex-row items-center justify-between">
      <HeaderButton onBack={onBack} onClose={onClose} />
      <View pointerEvents="none" className="absolute inset-x-12 items-center">
        <AppText accessibilityRole="header" numberOfLines={1} className="font-orvel-semibold text-lg">
          {title}
        </AppText>
      </View>
      {headerRight}
    </View>
  )
}

function Panel(props: ComposerBottomSheetProps) {
  const { children, onBack, onClose } = props
  const { bottom } = useSafeAreaInsets()
  const [isScrolled, setIsScrolled] = useState(false)
  const isInner = onBack !== undefined
  const [wasInner, setWasInner] = useState(isInner)
  if (wasInner !== isInner) {
    // Each page of the sheet begins at its top, whichever way leads there.
    setWasInner(isInner)
    setIsScrolled(false)
  }
  const offset = useSharedValue(0)
  const drag = usePanGesture({
    enabled: !isScrolled,
    activeOffsetY: 10,
    failOffsetX: [-15, 15],
    onUpdate: ({ translationY }) => {
      "worklet"
      offset.value = Math.max(0, translationY)
    },
    onDeactivate: ({ translationY, velocityY }) => {
      "worklet"
      if (translationY > FAR_ENOUGH || velocityY > FAST_ENOUGH) scheduleOnRN(onClose)
      else offset.value = withSpring(0)
    }
  })
  const dragged = useAnimatedStyle(() => ({ transform: [{ translateY: offset.value }] }))
  return (
    <GestureDetector gesture={drag}>
      <Animated.View
        accessibilityViewIsModal
        className="z-10 max-h-[92%] w-full max-w-[560px] self-center rounded-t-[28px] bg-sheet-solid px-4 pt-3"
        style={[{ paddingBottom: Math.max(bottom, 12) }, dragged]}
      >
        <View className="mb-3 h-1 w-10 self-center rounded-full bg-foreground-muted/30" />
        <Header {...props} />
        <SheetScrollContext value={setIsScrolled}>{children}</SheetScrollContext>
      </Animated.View>
    </GestureDetector>
  )
}

/** A sheet with choices, which slides over the screen from its foot. */
export function ComposerBottomSheet(props: ComposerBottomSheetProps) {
  const { instantDismiss = false, onBack, onClose, onDismissed, visible } = props
  const wasOpened = useRef(false)
  const reportDismissal = useEffectEvent(() => {
    wasOpened.current = false
    onDismissed?.()
  })
  useEffect(() => {
    if (visible) wasOpened.current = true
    if (visible || !wasOpened.current) return
    const timer = setTimeout(reportDismissal, instantDismiss ? DISMISS_MS.instant : DISMISS_MS.fading)
    return () => clearTimeout(timer)
  }, [visible, instantDismiss])

  return (
    visible && (
      <ModalWindow
        backdropLabel="关闭"
        onBack={onBack ?? onClose}
        isInstant={instantDismiss}
        className="justify-end bg-black/30"
      >
        <Panel {...props} />
      </ModalWindow>
    )
  )
}
