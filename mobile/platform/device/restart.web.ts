import type { Restart } from "./restart"
import { saveEverything } from "./savedBeforeEnd"

export const restart: Restart = async () => {
  await saveEverything().catch(() => undefined)
  window.location.replace("/")
  return new Promise<never>(() => {})
}
