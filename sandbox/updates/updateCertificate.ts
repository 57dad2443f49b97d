import * as path from "node:path"

/**
 * Goes into the builds whose phones are to take updates from a sandbox. Not among the data of one: a phone that was built
 * for it takes what the next one signs.
 */
export const UPDATE_CERTIFICATE = path.join(import.meta.dirname, "../../.cache/updates/certificate.pem")
