import type { ViewProps } from "react-native"

/** The point on the screen where the user has asked for the menu. */
export interface MenuPoint {
  readonly x: number
  readonly y: number
}

/** Props that make a view open a menu on a right click, or on the keyboard's menu key. A phone has neither. */
export type ContextMenu = (open: (at: MenuPoint) => void) => ViewProps

const NOTHING: ViewProps = {}

export const contextMenu: ContextMenu = () => NOTHING
