import { Easing, ReduceMotion, type WithSpringConfig, type WithTimingConfig } from "react-native-reanimated"

/** All panes of the workspace move together. */
export const WORKSPACE_PANE_TIMING: WithTimingConfig = {
  duration: 260,
  easing: Easing.inOut(Easing.cubic),
  reduceMotion: ReduceMotion.System
}

export const DRAWER_SPRING = {
  damping: 30,
  stiffness: 320,
  mass: 1,
  overshootClamping: true,
  reduceMotion: ReduceMotion.System
} as const satisfies WithSpringConfig
