import { accessibilityProps, clickProps } from "react-native-web/dist/modules/forwardedProps"

/** Which properties of a component reach the browser. */
export * from "react-native-web/dist/modules/forwardedProps"

// See hintsInBrowser.js.
accessibilityProps.accessibilityHint = true

// For pictures that are pasted into text fields.
clickProps.onPaste = true
