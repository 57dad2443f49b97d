import type { Restart } from "./restart"

export const restart: Restart = () => {
  window.location.replace("/")
  return new Promise(() => {})
}
