import { FIRST_ICON_BODIES } from "./firstIconBodies"
import type { LineIconBody } from "./iconShapes"
import type { LineIconName } from "./lineIconBodies"

/** The icons that can be drawn: those of the first picture at once, all others once the app has been loaded. */
export const KNOWN_ICONS: { [Name in LineIconName]?: LineIconBody } = { ...FIRST_ICON_BODIES }

export const knowIcons = (icons: Readonly<Record<LineIconName, LineIconBody>>): void =>
  void Object.assign(KNOWN_ICONS, icons)
