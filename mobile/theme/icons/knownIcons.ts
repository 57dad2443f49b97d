import { icon, type LineIconBody, stroke } from "./iconShapes"
import type { LineIconName } from "./lineIconBodies"

/** The icons that can be drawn: those of the first picture at once, all others once the app has been loaded. */
export const KNOWN_ICONS: { [Name in LineIconName]?: LineIconBody } = {
  calculator: icon(
    stroke("M5.5 3V8M8 5.5L3 5.5"),
    stroke("M8 16L6 18M6 18L4 20M6 18L8 20M6 18L4 16"),
    stroke("M20 6L16 6"),
    stroke("M20 18.5L16 18.5M20 15.5L16 15.5"),
    stroke("M22 12L2 12"),
    stroke("M12 22L12 2")
  ),
  sf_desktopcomputer: icon(
    stroke(
      "M14 21H16M14 21C13.17 21 12.5 20.33 12.5 19.5V17L12 17M14 21H10M10 21H8M10 21C10.83 21 11.5 20.33 11.5 19.5V17L12 17M12 17V21"
    ),
    stroke(
      "M16 3H8C5.17 3 3.76 3 2.88 3.88C2 4.76 2 6.17 2 9V11C2 13.83 2 15.24 2.88 16.12C3.76 17 5.17 17 8 17H16C18.83 17 20.24 17 21.12 16.12C22 15.24 22 13.83 22 11V9C22 6.17 22 4.76 21.12 3.88C20.24 3 18.83 3 16 3Z"
    )
  ),
  "sf_person.crop.circle": icon(
    stroke(
      "M18.5 19.15C17.34 17.4 15.29 16.2 12.93 16.06L12 16C11.67 16.01 11.35 16.02 11.06 16.03C8.72 16.14 6.67 17.38 5.5 19.15"
    ),
    stroke("M15 10C15 11.66 13.65 13 12 13C10.34 13 9 11.66 9 10C9 8.34 10.34 7 12 7C13.65 7 15 8.34 15 10Z"),
    stroke("M22 12C22 17.52 17.52 22 12 22C6.48 22 2 17.52 2 12C2 6.48 6.48 2 12 2C17.52 2 22 6.48 22 12Z")
  )
}

export const knowIcons = (icons: Readonly<Record<LineIconName, LineIconBody>>): void =>
  void Object.assign(KNOWN_ICONS, icons)
