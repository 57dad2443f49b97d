import { steppingAside } from "./foregroundHandoff"

/**
 * Access to something that the user has to allow, such as the camera.
 * - granted: it may be used
 * - askable: the user has not been asked, or may be asked again
 * - refused: only the settings of the system or the browser can change it
 */
export type Access = "granted" | "askable" | "refused"

interface Answer {
  readonly granted: boolean
  readonly canAskAgain: boolean
}

export const accessOf = ({ canAskAgain, granted }: Answer): Access => {
  if (granted) return "granted"
  return canAskAgain ? "askable" : "refused"
}

/** Asks only if need be: the system's question sends the app to the background, even when it answers itself. */
export const requestAccess = async (
  known: () => Promise<Answer>,
  ask: () => Promise<Answer>
): Promise<Access> => {
  const before = await known()
  return accessOf(before.granted ? before : await steppingAside(ask))
}

/** Thrown when something cannot be used because the user has not allowed it, such as the camera. */
export class AccessRefused extends Error {
  readonly access: Exclude<Access, "granted">
  constructor(access: Exclude<Access, "granted">) {
    super("The user does not allow it")
    this.access = access
  }
}
