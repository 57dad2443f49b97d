/** Fetches the code of screens that nobody has opened yet, so that they open without a network too. */
export type FetchLaterScripts = () => Promise<void>

/** An installed app has all of its code. */
export const fetchLaterScripts: FetchLaterScripts = async () => {}
