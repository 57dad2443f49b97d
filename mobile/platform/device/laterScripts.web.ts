import type { FetchLaterScripts } from "./laterScripts"

/** Written by whoever builds the app. A page from a bundler has none. */
const LIST = "/scripts.json"

/** Whatever the user does meanwhile goes first. */
const AT_ONCE = 4

export const fetchLaterScripts: FetchLaterScripts = async () => {
  const list = await fetch(LIST)
  if (!list.headers.get("content-type")?.includes("json")) return
  const scripts: Array<string> = await list.json()
  const fetchOneAfterTheOther = async () => {
    for (let script = scripts.pop(); script !== undefined; script = scripts.pop()) {
      await (await fetch(script, { priority: "low" })).arrayBuffer()
    }
  }
  await Promise.all(Array.from({ length: AT_ONCE }, fetchOneAfterTheOther))
}
