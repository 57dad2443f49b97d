/** At once, or when what covers the element has gone: until then nothing in it has a place. */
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
