import { accessibilityProps, clickProps } from "react-native-web/dist/modules/forwardedProps"

/** Which properties of a component reach the browser. */
export * from "react-native-web/dist/modules/forwardedProps"

// See hintsInBrowser.js.
accessibilityProps.accessibilityHint = true

// Pictures are pasted into fields that hold none.
clickProps.onPaste = true
