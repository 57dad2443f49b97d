import { AccessibilityInfo } from "react-native"

/** Has a screen reader say something, after what it is saying. Without one nothing happens. */
export const announce = (text: string): void => AccessibilityInfo.announceForAccessibility(text)
