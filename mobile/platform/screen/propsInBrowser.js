import { accessibilityProps } from "react-native-web/dist/modules/forwardedProps"

/** Which properties of a component reach the browser. */
export * from "react-native-web/dist/modules/forwardedProps"

// See hintsInBrowser.js.
accessibilityProps.accessibilityHint = true
