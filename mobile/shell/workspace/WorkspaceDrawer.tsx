import { type ComponentRef, type ReactNode, useEffect, useEffectEvent, useRef, useState } from "react"
import { Keyboard, Pressable, StyleSheet, useWindowDimensions, View } from "react-native"
import { GestureDetector, usePanGesture } from "react-native-gesture-handler"
import Animated, {
  useAnimatedReaction,
  useAnimatedStyle,
  useSharedValue,
  withSpring
} from "react-native-reanimated"
import { scheduleOnRN } from "react-native-worklets"
import { WorkspaceDrawerContext } from "../../frame/workspace/workspaceDrawer"
import { onBack } from "../../platform/screen/backButton"
import { enterFocus } from "../../platform/screen/focus"
import { outOfReach } from "../../platform/screen/outOfReach"
import { tick } from "../../platform/screen/tick"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import {
  clampDrawerProgress,
  DRAWER_CARD_EDGE,
  drawerContentFrame,
  drawerPanelFrame,
  drawerProgressVelocity,
  drawerWidthIn,
  shouldInterceptDrawerScrim,
  shouldKeepDrawerOpen,
  shouldOpenDrawer,
  shouldToggleDrawerOpen
} from "./drawerPhysics"
import { DRAWER_SPRING } from "./workspaceMotion"

/** How far a finger has to move to drag the drawer, or to scroll the page instead, in points. */
const BEGINS_TO_DRAG = 10
const SCROLLS_INSTEAD = 12

/** "leaving" is also a drawer that a finger has only begun to pull out: it is seen, and not yet open. */
type Stage = "closed" | "leaving" | "open"

interface WorkspaceDrawerProps {
  readonly panel: ReactNode
  readonly gestureEnabled?: boolean
  readonly children: ReactNode
}

/** A panel under the screen, which slides aside for it. */
export function WorkspaceDrawer({ children, gestureEnabled = true, panel }: WorkspaceDrawerProps) {
  const width = drawerWidthIn(useWindowDimensions().width)
  const { themeAppearance } = useAppearancePreferences()
  const [stage, setStage] = useState<Stage>("closed")
  const [isScrimInteractive, setIsScrimInteractive] = useState(false)
  const [focusVersion, setFocusVersion] = useState(0)
  const [openVersion, setOpenVersion] = useState(0)
  const panelRef = useRef<ComponentRef<typeof View>>(null)
  const isOpen = stage === "open"

  const progress = useSharedValue(0)
  const target = useSharedValue(0)
  const progressAtTouch = useSharedValue(0)

  const leaveIfClosed = () => setStage((last) => (last === "leaving" ? "closed" : last))
  const settle = (opens: boolean, velocity: number) => {
    setStage((last) => (opens ? "open" : last === "closed" ? "closed" : "leaving"))
    target.set(opens ? 1 : 0)
    if (opens) tick()
    progress.set(
      withSpring(opens ? 1 : 0, { ...DRAWER_SPRING, velocity }, (finished) => {
        "worklet"
        if (finished && !opens) scheduleOnRN(leaveIfClosed)
      })
    )
  }

  const requestBlur = () => setOpenVersion((last) => last + 1)
  const open = () => {
    if (!shouldToggleDrawerOpen(progress.get())) return
    requestBlur()
    Keyboard.dismiss()
    settle(true, 0)
  }
  const close = () => settle(false, 0)
  const toggle = () => (shouldToggleDrawerOpen(progress.get()) ? open() : close())

  const beginDrag = () => {
    setStage((last) => (last === "closed" ? "leaving" : last))
    requestBlur()
    Keyboard.dismiss()
  }
  const drag = usePanGesture({
    enabled: gestureEnabled,
    activeOffsetX: isOpen ? -BEGINS_TO_DRAG : BEGINS_TO_DRAG,
    failOffsetY: [-SCROLLS_INSTEAD, SCROLLS_INSTEAD],
    onBegin: () => {
      "worklet"
      progressAtTouch.set(progress.get())
    },
    onActivate: () => {
      "worklet"
      scheduleOnRN(beginDrag)
    },
    onUpdate: ({ translationX }) => {
      "worklet"
      progress.set(clampDrawerProgress(progressAtTouch.get() + translationX / Math.max(width, 1)))
    },
    onDeactivate: ({ canceled, velocityX }) => {
      "worklet"
      const at = progress.get()
      if (canceled) scheduleOnRN(settle, at >= 0.5, 0)
      else
        scheduleOnRN(
          settle,
          isOpen ? shouldKeepDrawerOpen(at, velocityX) : shouldOpenDrawer(at, velocityX),
          drawerProgressVelocity(velocityX, width)
        )
    }
  })

  useAnimatedReaction(
    () => shouldInterceptDrawerScrim(target.get() === 1, progress.get()),
    (intercepts, before) => {
      if (intercepts !== before) scheduleOnRN(setIsScrimInteractive, intercepts)
    }
  )

  const goBack = useEffectEvent(() => {
    close()
    return true
  })
  useEffect(() => (isOpen ? onBack(() => goBack()) : undefined), [isOpen])
  useEffect(() => (isOpen && panelRef.current ? enterFocus(panelRef.current) : undefined), [isOpen])

  const panelStyle = useAnimatedStyle(() => {
    const { opacity, translateX } = drawerPanelFrame(progress.get(), width)
    return { opacity, transform: [{ translateX }] }
  })
  const mainStyle = useAnimatedStyle(() => ({
    transform: [{ translateX: drawerContentFrame(progress.get(), width).translateX }]
  }))
  const cardStyle = useAnimatedStyle(() => ({
    borderRadius: drawerContentFrame(progress.get(), width).borderRadius
  }))
  const contentStyle = useAnimatedStyle(() => ({
    opacity: drawerContentFrame(progress.get(), width).contentOpacity
  }))
  const edgeStyle = useAnimatedStyle(() => {
    const { borderRadius, edgeOpacity } = drawerContentFrame(progress.get(), width)
    return { borderRadius, opacity: edgeOpacity }
  })

  return (
    <WorkspaceDrawerContext
      value={{
        available: true,
        isOpen,
        focusVersion,
        openVersion,
        open,
        close,
        toggle,
        requestBlur,
        requestFocus: () => setFocusVersion((last) => last + 1)
      }}
    >
      <View className="flex-1 overflow-hidden bg-drawer">
        <Animated.View
          className="absolute inset-y-0 left-0"
          style={[{ width, display: stage === "closed" ? "none" : "flex" }, panelStyle]}
        >
          <View ref={panelRef} className="flex-1" {...outOfReach(!isOpen)}>
            {panel}
          </View>
        </Animated.View>
        <GestureDetector gesture={drag}>
          <Animated.View className="flex-1" style={mainStyle}>
            <Animated.View className="flex-1 overflow-hidden bg-screen" style={cardStyle}>
              <Animated.View className="flex-1" style={contentStyle}>
                <View className="flex-1" {...outOfReach(isOpen)}>
                  {children}
                </View>
              </Animated.View>
            </Animated.View>
            {isOpen && (
              <Pressable
                accessibilityRole="button"
                accessibilityLabel="关闭侧栏"
                onPress={close}
                style={StyleSheet.absoluteFill}
                pointerEvents={isScrimInteractive ? "auto" : "none"}
              />
            )}
            <Animated.View
              pointerEvents="none"
              style={[
                StyleSheet.absoluteFill,
                {
                  borderWidth: 1,
                  borderColor: DRAWER_CARD_EDGE[themeAppearance === "dark" ? "dark" : "light"]
                },
                edgeStyle
              ]}
            />
          </Animated.View>
        </GestureDetector>
      </View>
    </WorkspaceDrawerContext>
  )
}
