import type { Restart } from "./restart"

/** How often the app has been told to start anew. */
export let restarts = 0

/** Tests start the parts that they need themselves. */
export const restart: Restart = () => {
  restarts++
  return Promise.reject(new Error("Nothing starts again here."))
}
