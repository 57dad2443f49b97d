import { makeListeners } from "@quarnix/shared/listeners"
import { startStorage } from "../platform/storage/startStorage"
import type { ThemePreferences } from "../theme/appearance/themePreferences"
import type { WorkbenchItem } from "../workbench/rules/workbenchItems"
import type { WorkbenchPicture } from "../workbench/rules/workbenchPicture"

/** What the first screen showed last: enough to draw it again before the app itself has been loaded. */
export interface FirstPicture extends WorkbenchPicture {
  readonly version: 6
  /** The first character of the user's name. */
  readonly initial: string
  /** What the user is called. Pictures of earlier versions don't say it. */
  readonly name?: string
  readonly look: ThemePreferences
}

const read = (): FirstPicture | null => {
  try {
    const picture = JSON.parse(startStorage.read() ?? "null") as FirstPicture | null
    return picture?.version === 6 ? picture : null
  } catch {
    return null
  }
}

/**
 * The picture on the screen. Null once the app itself has drawn. Not read before it is needed: another window may still be
 * writing the stored picture.
 */
let shown: FirstPicture | null | undefined
const { subscribe, tell } = makeListeners()

export const firstPicture = {
  current: () => (shown === undefined ? (shown = read()) : shown),
  subscribe,
  /** Removes the picture, because the app itself has drawn. */
  lift: () => {
    if (shown === null) return
    shown = null
    tell()
  },
  keep: (picture: FirstPicture) => startStorage.write(JSON.stringify(picture)),
  forget: () => {
    startStorage.forget()
    firstPicture.lift()
  }
}

/** The case of an item that was pressed before the app could open it. */
let pressed: WorkbenchItem["target"] = null
export const pressOnPicture = ({ target }: WorkbenchItem) => {
  pressed = target
}
export const takePress = () => {
  const taken = pressed
  pressed = null
  return taken
}
