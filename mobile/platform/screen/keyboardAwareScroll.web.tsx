import { type ComponentProps, type ComponentRef, useEffect, useRef } from "react"
import { ScrollView } from "react-native"
import type * as Native from "./keyboardAwareScroll"

/** Does nothing: a browser reports its keyboard by itself. */
export function KeyboardTracking({ children }: ComponentProps<typeof Native.KeyboardTracking>) {
  return children
}

/** Browsers bring a field into view when it is entered, but not when the keyboard then takes its room. */
export function KeyboardAwareScrollView({
  bottomOffset,
  ...props
}: ComponentProps<typeof Native.KeyboardAwareScrollView>) {
  const scrollView = useRef<ComponentRef<typeof ScrollView>>(null)
  useEffect(() => {
    // On phones this is a number; in a browser it is the element itself.
    const element = scrollView.current?.getScrollableNode() as unknown as HTMLElement | undefined
    if (!element) return
    element.style.scrollPaddingBottom = `${bottomOffset}px`
    const showField = () => {
      const field = document.activeElement
      if (field instanceof HTMLInputElement && element.contains(field))
        field.scrollIntoView({ block: "nearest" })
    }
    visualViewport?.addEventListener("resize", showField)
    return () => visualViewport?.removeEventListener("resize", showField)
  }, [bottomOffset])
  // "on-drag" would also take a field's focus when the browser scrolls to it.
  return <ScrollView ref={scrollView} {...props} keyboardDismissMode="none" />
}
