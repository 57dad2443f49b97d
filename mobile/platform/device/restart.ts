import { reloadAppAsync } from "expo"
import { saveEverything } from "./savedBeforeEnd"

/**
 * Starts the app anew at its first screen, with nothing in memory. What can be saved is saved before. Never resolves;
 * rejects if that is impossible.
 */
export type Restart = () => Promise<never>

const forever = new Promise<never>(() => {})

export const restart: Restart = async () => {
  await saveEverything().catch(() => undefined)
  await reloadAppAsync()
  return forever
}
