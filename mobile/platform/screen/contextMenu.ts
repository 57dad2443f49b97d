import type { ViewProps } from "react-native"

/** Where on the screen it was asked for. */
export interface MenuPoint {
  readonly x: number
  readonly y: number
}

/** Props that make a view open a menu on a right click, or on the keyboard's menu key. A phone has neither. */
export type ContextMenu = (open: (at: MenuPoint) => void) => ViewProps

const NOTHING: ViewProps = {}

export const contextMenu: ContextMenu = () => NOTHING
