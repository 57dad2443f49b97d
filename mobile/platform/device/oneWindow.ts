// A browser runs the app in one window at a time. Two would write over each other's drafts and decisions, and disconnect each
// other from the computers. All other windows show a notice, before the app has loaded: this file runs ahead of all modules
// (see metro.config.js), and so it must not be a module itself. The notice is in public/index.html, the lock in
// public/windowLock.js.

// The worker that runs the database gets this file too, and has no document.
if (process.env.EXPO_OS === "web" && "document" in globalThis) {
  /**
   * How long to wait for an answer. The window at work answers sooner. A page that is being reloaded does not answer, and is gone
   * by then.
   */
  const PATIENCE_MS = 3000

  /** What the button asks for. "sure" also gives up what cannot be saved. */
  const BUTTONS = { take: "在这里使用", sure: "仍然在这里使用" } as const
  type Press = keyof typeof BUTTONS

  interface Question {
    readonly from: number
    /** The button that was pressed. Without it, the window only wants to know whether another one is at work. */
    readonly press?: Press | undefined
  }

  interface Answer {
    /** The window that is answered. Without it, all windows are meant. */
    readonly to?: number
    readonly text: string
    /** The button to show now. Without it, there is none, and the window waits for the other one to end. */
    readonly next?: Press
  }

  const AT_WORK: Answer = { text: "", next: "take" }

  const own = Math.random()
  const channel = new BroadcastChannel("veskora-windows")
  // oxlint-disable-next-line unicorn/require-post-message-target-origin -- a channel reaches its own origin alone
  const send = (message: Question | Answer) => channel.postMessage(message)

  const served = document.documentElement.cloneNode(true) as HTMLElement
  const notice = document.querySelector<HTMLElement>("#other-window")!
  const text = notice.querySelector("p")!
  const button = notice.querySelector("button")!

  let app: import("./otherWindows.web").AppInWindow | undefined
  let isAtWork = false
  let next: Press = "take"
  let waiting: typeof firstAsked | undefined
  let isAnswered = false
  let patience: ReturnType<typeof setTimeout> | undefined

  const show = (answer: Answer) => {
    isAnswered = true
    clearTimeout(patience)
    notice.hidden = false
    text.textContent = answer.text
    button.hidden = answer.next === undefined
    if (answer.next === undefined) return
    next = answer.next
    button.textContent = BUTTONS[next]
    // If this window went on waiting for the lock, it would take over as soon as the other one is merely reloaded.
    waiting?.stop()
    waiting = undefined
  }

  /** Waits for an answer only while this window is visible, because browsers slow hidden pages down. */
  const bePatient = () => {
    clearTimeout(patience)
    if (isAnswered || document.visibilityState === "hidden") return
    const giveUp = () => show({ text: "那个窗口没有回应。请关闭它，这里会自动打开。" })
    patience = setTimeout(giveUp, PATIENCE_MS)
  }

  const begin = () => {
    isAtWork = true
    clearTimeout(patience)
    notice.hidden = true
    send(AT_WORK)
    app?.start()
  }

  const ask = (press?: Press, asked = askForWork()) => {
    waiting?.stop()
    waiting = asked
    void asked.taken.then(begin)
    send({ from: own, press })
    isAnswered = false
    bePatient()
  }

  /**
   * Puts a page without scripts in the place of this one, so that nothing of the app runs on, whatever the network does. It
   * leads back to the same address.
   */
  const end = () => {
    const { href } = location
    const way = Object.assign(document.createElement("a"), { href, textContent: BUTTONS.take })
    const back = Object.assign(document.createElement("meta"), {
      httpEquiv: "refresh",
      content: `0; url=${href}`
    })
    for (const loaded of served.querySelectorAll("script, link")) loaded.remove()
    served.querySelector("#other-window")!.removeAttribute("hidden")
    served.querySelector("#other-window button")!.replaceWith(way)
    if (navigator.onLine) served.querySelector("head")!.append(back)
    const page = new Blob(["<!doctype html>", served.outerHTML], { type: "text/html" })
    location.replace(URL.createObjectURL(page))
  }

  const answer = async ({ from: to, press }: Question) => {
    if (press === undefined) return send({ to, ...AT_WORK })
    const unfinished = app?.unfinishedWork() ?? []
    if (unfinished.length > 0 && press !== "sure") {
      return send({ to, text: `${unfinished.join("、")}还没有完成，换到这里后要重新开始。`, next: "sure" })
    }
    send({ to, text: "正在保存那个窗口里的内容…" })
    try {
      await app?.saveEverything()
    } catch {
      return send({ to, text: "那个窗口里有内容无法保存，请先回到那里处理。", next: "take" })
    }
    end()
  }

  channel.addEventListener("message", ({ data }: MessageEvent<Question | Answer>) => {
    if ("from" in data) {
      if (isAtWork) void answer(data)
    } else if (!isAtWork && (data.to ?? own) === own) show(data)
  })
  button.addEventListener("click", () => ask(next))
  document.addEventListener("visibilitychange", () => {
    if (isAtWork) return
    if (waiting) bePatient()
    // The other window may have been closed.
    else if (document.visibilityState === "visible") ask()
  })

  globalThis.startInOneWindow = (given) => {
    app = given
    if (isAtWork) app.start()
  }

  ask(undefined, firstAsked)
}
