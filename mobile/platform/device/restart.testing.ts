import type { Restart } from "./restart"

/** Tests put their own in its place, and start the parts that they need. */
export const restart: Restart = () => Promise.reject(new Error("Nothing starts again here."))
