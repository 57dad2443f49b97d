import { type ComponentRef, type ReactNode, useLayoutEffect, useRef, useState } from "react"
import { StyleSheet, View } from "react-native"
import { BlurTarget } from "../../../platform/screen/blur"
import { useAppearancePreferences } from "../../appearance/appearance"
import { themeColorWithAlpha } from "../../colours/nativeColor"
import { GlassBlurTargetContext } from "../../glass/blurTarget"
import { useKeyboardHeight } from "../useKeyboardHeight"

interface ConversationFrameProps {
  /** Draws the conversation, which keeps the height of the foot free at its end. */
  readonly renderConversation: (footHeight: number) => ReactNode
  /** Draws something that floats over the conversation, above the foot. `room` is the height that there is for it. */
  readonly renderFloating?: (room: number) => ReactNode
  /** The part below the conversation, where the user writes and decides. */
  readonly foot: ReactNode
  /** The colour of a foot that is a panel. */
  readonly panelClassName?: string | undefined
}

/**
 * A gradient behind the foot: clear at its top, where the conversation shows through, and opaque where the foot has small print.
 */
function Fog() {
  const canvas = useAppearancePreferences().themeVariables["--color-thread-canvas"]
  const backgroundImage = `linear-gradient(to bottom, ${themeColorWithAlpha(canvas, 0)} 0%, ${canvas} 75%)`
  return <View pointerEvents="none" style={[StyleSheet.absoluteFill, { backgroundImage }]} />
}

/** A conversation that runs on under its foot, whose glass shows it blurred. The keyboard moves both up. */
export function ConversationFrame({
  foot,
  panelClassName,
  renderConversation,
  renderFloating
}: ConversationFrameProps) {
  const keyboardHeight = useKeyboardHeight()
  const conversation = useRef<ComponentRef<typeof View>>(null)
  const footView = useRef<ComponentRef<typeof View>>(null)
  const [height, setHeight] = useState(Infinity)
  const [footHeight, setFootHeight] = useState<number | null>(null)
  // Measured before anything is painted: a conversation that opens without room for the foot at its end would lose its place.
  useLayoutEffect(() => setFootHeight(footView.current!.getBoundingClientRect().height), [])
  return (
    <View className="min-h-0 flex-1" style={{ paddingBottom: keyboardHeight }}>
      <BlurTarget ref={conversation} style={[StyleSheet.absoluteFill, { bottom: keyboardHeight }]}>
        {footHeight !== null && (
          <View className="flex-1" onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}>
            {renderConversation(footHeight)}
          </View>
        )}
      </BlurTarget>
      <View pointerEvents="box-none" className="min-h-0 flex-1">
        {renderFloating?.(height - (footHeight ?? 0))}
      </View>
      <View
        ref={footView}
        pointerEvents="box-none"
        className="shrink"
        // While another screen covers this one, the foot has no height. Without room for it, the conversation would move.
        onLayout={({ nativeEvent: { layout } }) => void (layout.height > 0 && setFootHeight(layout.height))}
      >
        <Fog />
        {panelClassName !== undefined && (
          <View pointerEvents="none" className={panelClassName} style={StyleSheet.absoluteFill} />
        )}
        <GlassBlurTargetContext value={conversation}>{foot}</GlassBlurTargetContext>
      </View>
    </View>
  )
}
