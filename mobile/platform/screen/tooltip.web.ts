import type * as Native from "./tooltip"

export const tooltip: typeof Native.tooltip = (text) => (control) => {
  // A view of the browser build is the element itself.
  if (control !== null) (control as unknown as HTMLElement).title = text
}
