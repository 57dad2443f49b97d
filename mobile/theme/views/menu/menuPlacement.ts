export const MENU_WIDTH = 250
const MENU_SCREEN_MARGIN = 12
const MENU_ANCHOR_GAP = 6

/** With this much room below its trigger a menu always opens downwards. */
const ENOUGH_BELOW = 280
const TALLEST = 480

export interface Rectangle {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

/** Where a menu goes beside its trigger, in the coordinates of the layer that covers the screen. */
export const menuPlacement = (
  trigger: Rectangle,
  layer: { readonly width: number; readonly height: number },
  keyboardHeight: number
) => {
  const inLeftHalf = trigger.x + trigger.width / 2 <= layer.width / 2
  const aligned = inLeftHalf ? trigger.x : trigger.x + trigger.width - MENU_WIDTH
  const left = Math.min(Math.max(aligned, MENU_SCREEN_MARGIN), layer.width - MENU_WIDTH - MENU_SCREEN_MARGIN)

  const foot = trigger.y + trigger.height
  const below = layer.height - keyboardHeight - foot - MENU_ANCHOR_GAP - MENU_SCREEN_MARGIN
  const above = trigger.y - MENU_ANCHOR_GAP - MENU_SCREEN_MARGIN
  return below >= ENOUGH_BELOW || below >= above
    ? { left, top: foot + MENU_ANCHOR_GAP, maxHeight: Math.min(Math.max(below, 0), TALLEST) }
    : { left, bottom: layer.height - trigger.y + MENU_ANCHOR_GAP, maxHeight: Math.min(above, TALLEST) }
}
