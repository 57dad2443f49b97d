import { type ReactNode, useEffect, useRef, useState } from "react"
import { View } from "react-native"
import Animated, {
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withTiming
} from "react-native-reanimated"
import { scheduleOnRN } from "react-native-worklets"
import { constrainAuxiliaryPaneWidth, type WorkspacePaneLayout } from "../../frame/workspace/paneGeometry"
import { outOfReach } from "../../platform/screen/outOfReach"
import { WORKSPACE_PANE_TIMING } from "./workspaceMotion"
import { WorkspacePaneDivider } from "./WorkspacePaneDivider"

const SLIDE = 24

/** The third pane: what a screen shows beside itself. */
export function WorkspaceInspectorPane({
  active,
  onClosed,
  panes: { auxiliaryPaneVisible, auxiliaryPaneWidth, contentPaneWidth },
  renderInspector,
  renderedInspectorWidth,
  setAuxiliaryPaneWidth
}: {
  readonly panes: WorkspacePaneLayout
  readonly renderInspector: (() => ReactNode) | undefined
  /** False once the screen that fills it has gone: then it closes, with what it showed. */
  readonly active: boolean
  /** The present width of the pane. It is written here, and read by the owner. */
  readonly renderedInspectorWidth: SharedValue<number>
  readonly setAuxiliaryPaneWidth: (width: number) => void
  /** Called once nothing of the pane can be seen any more. */
  readonly onClosed: () => void
}) {
  const width = auxiliaryPaneWidth ?? 0
  const hasContent = renderInspector !== undefined && auxiliaryPaneWidth !== null
  const isVisible = hasContent && auxiliaryPaneVisible && active
  const [isResizing, setIsResizing] = useState(false)
  const widthAtStart = useRef(0)
  const progress = useSharedValue(isVisible ? 1 : 0)
  // A pane that closes keeps its content as wide as it was, and is cut off.
  const renderedContentWidth = useSharedValue(width)

  useEffect(() => {
    progress.set(
      withTiming(isVisible ? 1 : 0, WORKSPACE_PANE_TIMING, (finished) => {
        "worklet"
        if (finished && !isVisible) scheduleOnRN(onClosed)
      })
    )
  }, [isVisible, onClosed, progress])
  useEffect(() => {
    const target = isVisible ? width : 0
    renderedInspectorWidth.set(isResizing ? target : withTiming(target, WORKSPACE_PANE_TIMING))
    renderedContentWidth.set(isResizing || !isVisible ? width : withTiming(width, WORKSPACE_PANE_TIMING))
  }, [isResizing, isVisible, renderedContentWidth, renderedInspectorWidth, width])

  const frame = useAnimatedStyle(() => ({
    opacity: progress.get(),
    transform: [{ translateX: (1 - progress.get()) * SLIDE }],
    width: renderedInspectorWidth.get()
  }))
  const content = useAnimatedStyle(() => ({ width: renderedContentWidth.get() }))

  if (!hasContent) return null
  return (
    <>
      {isVisible && (
        <WorkspacePaneDivider
          accessibilityLabel="调整详情面板大小"
          currentWidth={width}
          resizeDirection={-1}
          onResizeStart={() => {
            widthAtStart.current = width
            setIsResizing(true)
          }}
          onResizeBy={(delta) =>
            setAuxiliaryPaneWidth(
              constrainAuxiliaryPaneWidth({
                preferredWidth: widthAtStart.current + delta,
                availableWidth: contentPaneWidth
              })
            )
          }
          onResizeEnd={() => setIsResizing(false)}
        />
      )}
      <Animated.View className="shrink-0 overflow-hidden" style={frame}>
        <Animated.View className="flex-1" style={content}>
          <View className="flex-1" {...outOfReach(!isVisible)}>
            {renderInspector()}
          </View>
        </Animated.View>
      </Animated.View>
    </>
  )
}
