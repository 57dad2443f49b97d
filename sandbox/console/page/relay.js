import { act, copy } from "./actions.js"
import { button, choice, h, panel } from "./elements.js"

/** What the app hears, and then is let go: as a notice, or as the code with which its socket closes. */
const ENDINGS = [
  [{ notice: "mobile_replaced" }, "另一部手机接管"],
  [{ notice: "peer_disconnected" }, "通知：电脑断开"],
  [{ notice: "token_expired" }, "通知：登录过期"],
  [{ notice: "user_blocked" }, "通知：账号停用"],
  [{ code: 4001, reason: "token_invalid" }, "关闭码 4001：登录无效"],
  [{ code: 4001, reason: "too_many_connections" }, "关闭码 4001：连接太频繁"],
  [{ code: 4404, reason: "device_not_online" }, "关闭码 4404：电脑不在线"]
]

const way = (title, { picture, text }, alt, ...others) =>
  h(
    "div",
    {},
    h("h3", {}, title),
    h("img", { className: "qr", src: `data:image/svg+xml,${encodeURIComponent(picture)}`, alt }),
    h(
      "div",
      { className: "buttons" },
      button("复制", () => copy(text), { ariaLabel: `复制${alt}` }),
      ...others
    )
  )

const openRequest = (address, { digits, phone }) =>
  h(
    "div",
    { className: "request-to-pair", role: "status" },
    h("div", {}, `“${phone}”想连接这台电脑`, h("div", { className: "code" }, digits)),
    h(
      "div",
      { className: "buttons" },
      button("允许", () => act("POST", `${address}/request`, { allow: true }), { className: "primary" }),
      button("拒绝", () => act("POST", `${address}/request`, { allow: false }))
    )
  )

/** Pairing for phones that are in another network. */
export const relaySection = ({ environmentId: id, label, relay: { code, link, request } }) => {
  const address = `computers/${id}/relay`
  let chosen = ENDINGS[0][0]
  return h(
    "div",
    {},
    request !== null && openRequest(address, request),
    panel(
      `relay-${id}`,
      "经中转配对",
      0,
      h(
        "div",
        { className: "relay" },
        way(
          "中转二维码",
          code,
          `“${label}”的中转二维码`,
          button("换一个", () => act("POST", `${address}/code`))
        ),
        link !== null && way("带中转的链接", link, `“${label}”带中转的链接`)
      ),
      h(
        "div",
        { className: "buttons" },
        choice(`end-${id}`, ENDINGS, chosen, (ending) => (chosen = ending)),
        button("发给手机", () => act("POST", `${address}/end`, chosen))
      )
    )
  )
}
