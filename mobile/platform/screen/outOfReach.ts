import type { ViewProps } from "react-native"

/** For a view that is covered: neither a touch, nor the keyboard, nor a screen reader gets there. */
export const outOfReach = (covered: boolean): ViewProps =>
  covered
    ? {
        pointerEvents: "none",
        accessibilityElementsHidden: true,
        importantForAccessibility: "no-hide-descendants"
      }
    : { pointerEvents: "auto", accessibilityElementsHidden: false, importantForAccessibility: "auto" }
