import { type ComponentRef, useEffect, useRef } from "react"
import { Pressable, StyleSheet, useWindowDimensions, View } from "react-native"
import Animated, { FadeIn, FadeOut, SlideInRight, SlideOutRight } from "react-native-reanimated"
import { enterFocus } from "../platform/screen/focus"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { useBackInstead } from "../theme/navigation/useBackInstead"
import { AppText } from "../theme/text/AppText"
import { IconButton } from "../theme/views/IconButton"
import { chatsDrawerWidth } from "../thread-list/drawer/chatsDrawer"
import { ChatsDrawerContent } from "../thread-list/drawer/ChatsDrawerContent"

const SLIDE_MS = 220

/** The drawer of all conversations, which slides in over the main tabs from the right. */
export default function ChatsDrawer({ onClose }: { readonly onClose: () => void }) {
  const { width } = useWindowDimensions()
  const { bottom, right, top } = useSafeAreaInsets()
  useBackInstead(true, onClose)
  const panel = useRef<ComponentRef<typeof View>>(null)
  useEffect(() => (panel.current ? enterFocus(panel.current) : undefined), [])
  return (
    // Clipped, because the drawer starts beside the screen, and a browser would let the page scroll there.
    <View className="overflow-hidden" style={StyleSheet.absoluteFill}>
      <Animated.View
        entering={FadeIn.duration(SLIDE_MS)}
        exiting={FadeOut.duration(SLIDE_MS)}
        style={[StyleSheet.absoluteFill, { backgroundColor: "rgba(0, 0, 0, 0.32)" }]}
      >
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="关闭会话抽屉"
          onPress={onClose}
          className="flex-1"
        />
      </Animated.View>
      <Animated.View
        entering={SlideInRight.duration(SLIDE_MS)}
        exiting={SlideOutRight.duration(SLIDE_MS)}
        style={{ position: "absolute", top: 0, bottom: 0, right: 0, width: chatsDrawerWidth(width, right) }}
      >
        <View
          ref={panel}
          role="dialog"
          aria-modal
          accessibilityLabel="全部会话"
          className="flex-1 overflow-hidden rounded-l-[30px] bg-screen"
          style={{ paddingTop: Math.max(top, 12) + 8, paddingBottom: bottom, paddingRight: right }}
        >
          <View className="h-11 flex-row items-center px-[18px]">
            <AppText
              accessibilityRole="header"
              className="flex-1 font-orvel-semibold tracking-[-0.44px]"
              style={{ fontSize: 22 }}
            >
              全部会话
            </AppText>
            <IconButton icon="xmark" tint="accent-foreground" label="关闭" onPress={onClose} />
          </View>
          <ChatsDrawerContent onLeave={onClose} />
        </View>
      </Animated.View>
    </View>
  )
}
