const notice = document.querySelector("#notice")

let noticeTimer
export const tell = (text) => {
  notice.textContent = text
  notice.classList.remove("away")
  clearTimeout(noticeTimer)
  noticeTimer = setTimeout(() => (notice.textContent = ""), 4000)
}

/** Asks the sandbox to do something; answers with nothing when it did not. */
export const act = async (method, address, body) => {
  let done = false
  try {
    const response = await fetch(`/console/${address}`, {
      method,
      headers: { "content-type": "application/json" },
      body: body === undefined ? null : JSON.stringify(body)
    })
    const answer = response.status === 204 ? {} : await response.json()
    done = response.ok
    if (done) return answer
    tell(answer.message)
  } catch {
    tell("沙盒没有应答，什么也没有改变。")
  } finally {
    document.dispatchEvent(new CustomEvent("acted", { detail: { done } }))
  }
}

export const copy = async (text) => {
  try {
    await navigator.clipboard.writeText(text)
    tell("已复制。")
  } catch {
    // Browsers keep the clipboard from pages that came over plain HTTP from another machine.
    window.prompt("请复制：", text)
  }
}

/** Says so while the sandbox does not answer, and stops saying it once it does. */
export const showAway = (away) => {
  if (away) notice.textContent = "沙盒没有应答，正在等它回来…"
  else if (notice.classList.contains("away")) notice.textContent = ""
  notice.classList.toggle("away", away)
}
