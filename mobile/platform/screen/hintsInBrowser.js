import domPropsOf from "react-native-web/dist/modules/createDOMProps"

/**
 * Screen readers pass over the name of an element that has no role. In a group they also read the texts, so an element that is only
 * a text becomes none: its name would say the same a second time.
 */
const createDOMProps = (element, props, options) => {
  const domProps = domPropsOf(element, props, options)
  const { accessibilityLabel, accessibilityRole } = props
  if (element === "div" && accessibilityLabel && accessibilityRole !== "text") domProps.role ??= "group"
  return domProps
}

/** The components for browsers ignore `accessibilityHint`. As a description, screen readers say it in a browser too. */
export default (element, props, options) => {
  // Screen readers announce a spinner without a label too, as they do on phones.
  if (props.role === "progressbar" && props.accessibilityLabel === undefined)
    return createDOMProps(element, { ...props, accessibilityLabel: "正在加载" }, options)
  // Most elements have no hint, and a page has thousands.
  if (!("accessibilityHint" in props)) return createDOMProps(element, props, options)
  const { accessibilityHint, ...others } = props
  if (accessibilityHint) others["aria-description"] = accessibilityHint
  return createDOMProps(element, others, options)
}
