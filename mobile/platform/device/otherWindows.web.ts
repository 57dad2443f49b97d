import type { ShareNews } from "./otherWindows"

export const shareNews: ShareNews = (name, onNews) => {
  const channel = new BroadcastChannel(`veskora-${name}`)
  channel.addEventListener("message", onNews)
  // oxlint-disable-next-line unicorn/require-post-message-target-origin -- a channel reaches its own origin alone
  return () => channel.postMessage(null)
}
