// The console asks for its whole state every second or so, and draws again the cards whose part of it changed.

import { act, copy, showAway } from "./actions.js"
import { button, card, field, h, list, panel, textInput } from "./elements.js"
import { computerFaults, serviceCard } from "./faults.js"
import { relaySection } from "./relay.js"

const REFRESH_MS = 1200
const REQUESTS_SHOWN = 60

const clock = (at, seconds) =>
  new Date(at).toLocaleTimeString("zh-CN", {
    hour: "2-digit",
    minute: "2-digit",
    ...(seconds ? { second: "2-digit" } : {})
  })

// Signing in

const messagesCard = ({ messages }) =>
  card(
    "短信验证码",
    null,
    messages.length === 0
      ? h("p", { className: "small" }, "在梧岚里点“获取验证码”，短信会出现在这里。")
      : list(messages, ({ phone, code, expiresAt }) =>
          h(
            "div",
            { className: "row" },
            h(
              "div",
              {},
              h("div", { className: "code" }, code),
              h("div", { className: "small" }, `${phone} · ${clock(expiresAt)} 前有效`)
            ),
            button("复制", () => copy(code), { ariaLabel: `复制 ${phone} 的验证码` })
          )
        )
  )

const invitesCard = ({ invites }) =>
  card(
    "邀请码",
    button("新邀请码", () => act("POST", "invites")),
    invites.length === 0
      ? h("p", { className: "small" }, "没有可用的邀请码。")
      : list(invites, ({ code, usesLeft }) =>
          h(
            "div",
            { className: "row" },
            h(
              "div",
              {},
              h("div", { className: "invite" }, code),
              h("div", { className: "small" }, `还可注册 ${usesLeft} 个新号码`)
            ),
            button("复制", () => copy(code), { ariaLabel: `复制邀请码 ${code}` })
          )
        )
  )

const accountsCard = ({ accounts }) =>
  card(
    "已注册的号码",
    null,
    list(accounts, ({ id, phone, preferredName, devices }) =>
      h(
        "div",
        { className: "account" },
        h(
          "div",
          { className: "row" },
          h(
            "div",
            {},
            h("div", {}, phone),
            h("div", { className: "small" }, devices === 0 ? "未登录" : `${devices} 台设备已登录`)
          ),
          button(
            "换登录码",
            async () => {
              const answer = await act("POST", `accounts/${id}/exchange-code`)
              if (answer !== undefined) await copy(answer.code)
            },
            { title: "复制一个 10 分钟内有效的一次性登录码" }
          )
        ),
        field(
          "称呼",
          textInput(`name-${id}`, preferredName ?? "", (name) =>
            act("POST", `accounts/${id}/preferred-name`, { name })
          )
        )
      )
    )
  )

// Computers

const qrCode = (svg, label) =>
  h("img", {
    className: "qr",
    src: `data:image/svg+xml,${encodeURIComponent(svg)}`,
    alt: `配对“${label}”的二维码`
  })

const computer = (shown) => {
  const { environmentId: id, origin, label, awake, pairingLink, pairingCode, phones } = shown
  return h(
    "section",
    { className: "card", ariaLabel: label },
    h(
      "div",
      { className: "head" },
      textInput(`label-${id}`, label, (name) => act("POST", `computers/${id}/label`, { label: name }), {
        className: "label",
        ariaLabel: "电脑的名称"
      }),
      h("span", { className: awake ? "state awake" : "state" }, awake ? "在线" : "休眠"),
      button(awake ? "休眠" : "唤醒", () => act("POST", `computers/${id}/awake`, { awake: !awake }), {
        id: `awake-${id}`
      })
    ),
    h(
      "div",
      { className: "pairing" },
      pairingCode === null ? h("span", { className: "qr small" }, "链接已用过") : qrCode(pairingCode, label),
      h(
        "div",
        {},
        h("h3", {}, "配对链接"),
        h(
          "p",
          { className: "link", title: pairingLink ?? "" },
          pairingLink ?? `${origin}，每个链接只能配对一次`
        ),
        h(
          "div",
          { className: "buttons" },
          pairingLink !== null &&
            button("复制链接", () => copy(pairingLink), { id: `copy-${id}`, className: "primary" }),
          button("换一个", () => act("POST", `computers/${id}/pairing-link`), { id: `renew-${id}` })
        ),
        h("h3", {}, "已连接的手机"),
        phones.length === 0
          ? h("p", { className: "small" }, "暂时没有。")
          : list(phones, (phone) =>
              h(
                "div",
                { className: "row" },
                phone.label,
                h("span", { className: "small" }, `${clock(phone.connectedAt)} 起`)
              )
            )
      )
    ),
    relaySection(shown),
    shown.opened.length > 0 &&
      panel(
        `opened-${id}`,
        "打开过的信",
        0,
        list(shown.opened, (text) => h("pre", { className: "small" }, text))
      ),
    computerFaults(shown)
  )
}

const requestsCard = ({ requests }) =>
  card(
    "最近的请求",
    null,
    requests.length === 0
      ? h("p", { className: "small" }, "还没有请求。")
      : list(requests.slice(0, REQUESTS_SHOWN), ({ at, service, request, outcome, durationMs }) =>
          h(
            "div",
            { className: "request" },
            h("span", { className: "small" }, clock(at, true)),
            h("span", {}, service),
            h("span", { className: "what" }, request),
            h("span", { className: /^(?:完成|订阅|[23]\d\d)$/.test(outcome) ? "" : "failed" }, outcome),
            h("span", { className: "small" }, `${durationMs} 毫秒`)
          )
        )
  )

// Drawing

/** Each card with the part of the state it draws, by the place where it stands. */
const cards = (state) => ({
  "sign-in": [
    [messagesCard, { messages: state.messages }],
    [invitesCard, { invites: state.invites }],
    [accountsCard, { accounts: state.accounts }],
    ...Object.entries(state.services).map((service) => [serviceCard, service])
  ],
  computers: state.computers.map((one) => [computer, one]),
  requests: [[requestsCard, { requests: state.requests }]]
})

const isTyping = (element) =>
  element instanceof HTMLInputElement && element.type === "text" && element.value !== element.defaultValue

const drawn = new Map()

const draw = (state) => {
  for (const [place, contents] of Object.entries(cards(state))) {
    const parent = document.getElementById(place)
    contents.forEach(([view, part], index) => {
      const key = `${place}-${index}`
      const text = JSON.stringify(part)
      const before = parent.children[index]
      const focused = document.activeElement
      if (drawn.get(key) === text || (before?.contains(focused) && isTyping(focused))) return
      drawn.set(key, text)
      const after = view(part)
      if (before === undefined) parent.append(after)
      else before.replaceWith(after)
      if (focused?.id) document.getElementById(focused.id)?.focus({ preventScroll: true })
    })
    while (parent.children.length > contents.length) parent.lastElementChild.remove()
  }
}

const refresh = async () => {
  try {
    const response = await fetch("/console/state")
    draw(await response.json())
    showAway(false)
  } catch {
    showAway(true)
  }
}

const keepFresh = async () => {
  if (!document.hidden) await refresh()
  setTimeout(keepFresh, REFRESH_MS)
}

document.addEventListener("acted", ({ detail: { done } }) => {
  // A control that was changed in vain must show again what holds.
  if (!done) drawn.clear()
  void refresh()
})
document.addEventListener("visibilitychange", () => {
  if (!document.hidden) void refresh()
})
void keepFresh()
