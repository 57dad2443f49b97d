import createDOMProps from "react-native-web/dist/modules/createDOMProps"

/** The components for browsers drop hints. In a browser a hint is a description, and screen readers say it as well. */
export default (element, props, options) => {
  // A spinner that nothing is said of still says that something goes on, as it does on phones.
  if (props.role === "progressbar" && props.accessibilityLabel === undefined)
    return createDOMProps(element, { ...props, accessibilityLabel: "正在加载" }, options)
  // Most elements have none, and a page has thousands.
  if (!("accessibilityHint" in props)) return createDOMProps(element, props, options)
  const { accessibilityHint, ...others } = props
  if (accessibilityHint) others["aria-description"] = accessibilityHint
  return createDOMProps(element, others, options)
}
