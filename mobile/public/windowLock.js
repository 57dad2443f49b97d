/**
 * Asks for the lock of the one window that is at work: mobile/platform/device/oneWindow.ts. Once `taken` resolves, this
 * page has it until it is gone. Earlier versions hold the same one while they have databases open.
 */
globalThis.askForWork = () => {
  const waiting = new AbortController()
  const taken = new Promise((resolve) => {
    const hold = () => {
      resolve()
      return new Promise(() => {})
    }
    // A browser has no locks where an address is not safe. Then the app cannot store anything either.
    if (!("locks" in navigator)) return resolve()
    navigator.locks
      .request("veskora-databases", { signal: waiting.signal }, hold)
      .catch(() => "It no longer waits.")
  })
  return { taken, stop: () => waiting.abort() }
}

// Asks before the app's scripts run, so that the first picture does not have to wait for the answer.
globalThis.firstAsked = globalThis.askForWork()

// Some browsers keep no files in a private window. There the user would sign in, and then get no further.
let keepsFiles = true
navigator.storage?.getDirectory?.().catch(({ name }) => (keepsFiles = name !== "SecurityError"))

const noteAway = () => document.documentElement.toggleAttribute("data-away", document.hidden)
noteAway()
document.addEventListener("visibilitychange", noteAway)

// After a while the page says by itself that the app has not opened. What is drawn of the last start is not the app yet.
const waitingToOpen = setInterval(() => {
  const texts = [...document.querySelectorAll("#root [dir]")]
  if (texts.every((text) => text.closest("[aria-hidden]") !== null)) return
  clearInterval(waitingToOpen)
  const [root, notice] = [document.querySelector("#root"), document.querySelector("#not-open")]
  if (!keepsFiles) {
    root.inert = true
    notice.querySelector("p").textContent =
      "浏览器在这个窗口里不保存文件，梧岚就用不了。请在普通窗口里打开，不要用隐私窗口。如果浏览器设成了不记录历史，要先改掉。"
    notice.style.animationDelay = "0s"
    return
  }
  notice.hidden = true
  notice.style.animationDelay = "0s"
  // If something fails outside of any screen, the whole app disappears. The page then says that it has not opened.
  new MutationObserver(() => (notice.hidden = root.childElementCount > 0)).observe(root, { childList: true })
}, 500)
