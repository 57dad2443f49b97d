/** Calls `act` as soon as the element is shown. While another screen covers it, nothing in it has a position. */
export const whenShown = (element: HTMLElement, act: () => void): (() => void) => {
  const observer = new ResizeObserver(() => actOnce())
  const actOnce = () => {
    if (element.clientHeight === 0) return
    observer.disconnect()
    act()
  }
  observer.observe(element)
  actOnce()
  return () => observer.disconnect()
}
