import { reloadAppAsync } from "expo"

/** Starts the app anew at its first screen, with nothing in memory. Never resolves; rejects if that is impossible. */
export type Restart = () => Promise<never>

const forever = new Promise<never>(() => {})

export const restart: Restart = async () => {
  await reloadAppAsync()
  return forever
}
