import type { FetchLaterScripts } from "./laterScripts"

/** The list is written by the build. A page from a development server has none. */
const LIST = "/scripts.json"

/** How many scripts are fetched at a time, so that the user's own requests are not held up. */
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
