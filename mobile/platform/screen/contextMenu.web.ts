import type { MouseEvent } from "react"
import type { ViewProps } from "react-native"
import type { ContextMenu } from "./contextMenu"

export const contextMenu: ContextMenu = (open) => {
  // The browser build hands it on to the element, though a phone's views have no such event.
  const handler: ViewProps & { readonly onContextMenu: (event: MouseEvent) => void } = {
    onContextMenu: (event: MouseEvent) => {
      event.preventDefault()
      open({ x: event.clientX, y: event.clientY })
    }
  }
  return handler
}
