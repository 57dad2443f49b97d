import type { Download } from "./download"
import { files } from "./files"

export const download: Download = async (url, path, signal) => {
  const response = await fetch(url, {
    signal,
    // The browser's own cache may still have an earlier version of the file.
    cache: "no-store",
    credentials: "omit",
    referrerPolicy: "no-referrer"
  })
  if (!response.ok) throw new Error(`The server answered ${response.status}`)
  await files.write(path, new Uint8Array(await response.arrayBuffer()))
}
