import type { ViewProps } from "react-native"

/** Where on the screen it was asked for. */
export interface MenuPoint {
  readonly x: number
  readonly y: number
}

/** What makes a view answer the other mouse button and the keyboard's menu key. A phone has neither. */
export type ContextMenu = (open: (at: MenuPoint) => void) => ViewProps

const NOTHING: ViewProps = {}

export const contextMenu: ContextMenu = () => NOTHING
