import { useNavigation } from "@react-navigation/native"
import { useEffect, useLayoutEffect, useState } from "react"
import { Keyboard, ScrollView, StyleSheet, View } from "react-native"
import Animated from "react-native-reanimated"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { PAGE_WIDTH } from "../../theme/views/Screen"
import { StartOver } from "../../theme/views/StartOver"
import { useKeyboardHeight } from "../../theme/views/useKeyboardHeight"
import { resetCalculatorForm, updateCalculatorForm, useCalculatorForm } from "../calculatorFormStore"
import { resultBarModel } from "../resultBar"
import type { CalculatorSceneId } from "../scene"
import { isCalculatorScene, isPristine, sceneLabel } from "../sceneRegistry"
import { loadScreensAhead } from "./loadScreensAhead"
import { ResultDock } from "./ResultDock"
import { SceneForm } from "./SceneForm"
import { UnknownScene } from "./UnknownScene"
import { useInputInView } from "./useInputInView"

/** The dock's height until it has been laid out. */
const USUAL_DOCK_HEIGHT = 96

/** The gap between the dock and the edge below it, which is the screen's or the keyboard's. */
const DOCK_GAP = 12

const FOLLOWS_KEYBOARD = { transitionProperty: "transform", transitionDuration: 200 } as const

function SceneScreen({ scene }: { readonly scene: CalculatorSceneId }) {
  const navigation = useNavigation()
  const form = useCalculatorForm(scene)
  const keyboardHeight = useKeyboardHeight()
  const paddingBottom = Math.max(useSafeAreaInsets().bottom, DOCK_GAP)
  const [dockHeight, setDockHeight] = useState(USUAL_DOCK_HEIGHT)
  const { hasRoomForDock, screen, scrollView, inputs } = useInputInView({ keyboardHeight, dockHeight })

  useEffect(loadScreensAhead, [])
  useLayoutEffect(() => navigation.setOptions({ title: sceneLabel(scene) }), [navigation, scene])

  const openResult = () => {
    Keyboard.dismiss()
    navigation.navigate("CalculatorResult", { scene })
  }

  // An open keyboard covers the system's bar, so the dock needs no room for it.
  const lift = keyboardHeight === 0 || !hasRoomForDock ? 0 : keyboardHeight - paddingBottom + DOCK_GAP
  return (
    <View {...screen} className="flex-1 bg-screen">
      <ScrollView
        {...scrollView}
        // Without a keyboard on the screen nothing is scrolled, but the dock must not cover the field Tab leads to.
        className="web:scroll-pb-40"
        keyboardShouldPersistTaps="handled"
        onScrollBeginDrag={Keyboard.dismiss}
        contentContainerClassName={`${PAGE_WIDTH} gap-4 px-4 pt-2`}
        contentContainerStyle={{ paddingBottom: dockHeight + 24 + keyboardHeight }}
      >
        <View {...inputs}>
          <SceneForm scene={scene} form={form} onChange={(edit) => updateCalculatorForm(scene, edit)} />
        </View>
        {!isPristine(scene, form) && <StartOver onPress={() => resetCalculatorForm(scene)} />}
      </ScrollView>
      <Animated.View
        pointerEvents="box-none"
        style={[
          StyleSheet.absoluteFill,
          { justifyContent: "flex-end", transform: [{ translateY: -lift }] },
          FOLLOWS_KEYBOARD
        ]}
      >
        <View
          pointerEvents="box-none"
          onLayout={({ nativeEvent }) => setDockHeight(nativeEvent.layout.height)}
          className={`${PAGE_WIDTH} px-4`}
          style={{ paddingBottom }}
        >
          <ResultDock model={resultBarModel(scene, form)} onOpen={openResult} />
        </View>
      </Animated.View>
    </View>
  )
}

export default function CalculatorSceneRouteScreen() {
  const scene = useRouteText("CalculatorScene")("scene") ?? ""
  return isCalculatorScene(scene) ? <SceneScreen scene={scene} /> : <UnknownScene />
}
