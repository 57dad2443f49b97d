import createDOMProps from "react-native-web/dist/modules/createDOMProps"

/** The components for browsers drop hints. In a browser a hint is a description, and screen readers say it as well. */
export default (element, props, options) => {
  const attributes = createDOMProps(element, props, options)
  if ("accessibilityHint" in attributes) {
    if (attributes.accessibilityHint) attributes["aria-description"] = attributes.accessibilityHint
    delete attributes.accessibilityHint
  }
  return attributes
}
