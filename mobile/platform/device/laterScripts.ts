/** Fetches the code of all screens, so that they also open without a network. */
export type FetchLaterScripts = () => Promise<void>

/** An installed app has all of its code. */
export const fetchLaterScripts: FetchLaterScripts = async () => {}
