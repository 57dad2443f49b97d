import {
  ImpactFeedbackStyle,
  NotificationFeedbackType,
  impactAsync,
  notificationAsync,
  selectionAsync
} from "expo-haptics"

/** Short vibrations. On a device that cannot vibrate, nothing happens. */
export interface Haptics {
  /** For a choice that has moved on by one, or a drawer that has snapped open. */
  readonly selection: () => Promise<void>
  readonly impact: (strength: "light" | "medium" | "heavy") => Promise<void>
  readonly outcome: (outcome: "success" | "warning" | "error") => Promise<void>
}

const strengths = {
  light: ImpactFeedbackStyle.Light,
  medium: ImpactFeedbackStyle.Medium,
  heavy: ImpactFeedbackStyle.Heavy
}

const outcomes = {
  success: NotificationFeedbackType.Success,
  warning: NotificationFeedbackType.Warning,
  error: NotificationFeedbackType.Error
}

export const haptics: Haptics = {
  selection: () => selectionAsync(),
  impact: (strength) => impactAsync(strengths[strength]),
  outcome: (outcome) => notificationAsync(outcomes[outcome])
}
