import { button, choice, field, h, list, textInput } from "./elements.js"

const KINDS = [
  ["refuse", "拒绝，并说明原因"],
  ["silence", "一直不应答"],
  ["drop-before", "执行前断线"],
  ["drop-after", "执行后断线"],
  ["slow", "照常应答，只是慢"],
  ["unauthorized", "HTTP 401：登录失效"],
  ["blocked", "HTTP 403：账号不可用"],
  ["busy", "HTTP 429：请求太频繁"],
  ["html", "HTTP 500：返回一张网页"],
  ["half", "HTTP 应答只到一半"]
]

const TIMES = [
  [1, "1 次"],
  [2, "2 次"],
  [3, "3 次"],
  [null, "一直"]
]

const EVERY_CALL = "所有调用"

const describe = ({ as, call = EVERY_CALL, delayMs = 0, message, times }) =>
  [
    `${call}：${new Map(KINDS).get(as)}`,
    as === "refuse" && message && `“${message}”`,
    delayMs > 0 && `延迟 ${delayMs} 毫秒`,
    times !== undefined && `还有 ${times} 次`
  ]
    .filter(Boolean)
    .join("，")

/** What is being put together for each server: its card may be drawn again meanwhile. */
const drafts = new Map()
const NEW = { call: "", as: "refuse", delayMs: "0", times: 1 }

const faultOf = ({ as, call, delayMs, message, times }) => ({
  as,
  ...(call.trim() === "" ? {} : { call: call.trim() }),
  ...(as === "refuse" && message.trim() !== "" ? { message: message.trim() } : {}),
  ...(Number(delayMs) > 0 ? { delayMs: Number(delayMs) } : {}),
  ...(times === null ? {} : { times })
})

/** The faults of single methods and routes, and a form for one more. The latest comes first, and so counts. */
export const callFaults = (id, { calls, faults, refusal }, set) => {
  const draft = drafts.get(id) ?? { ...NEW, message: refusal }
  drafts.set(id, draft)
  const keep = (key) => (value) => void (draft[key] = value)

  const call = textInput(`call-${id}`, draft.call, keep("call"), { placeholder: EVERY_CALL })
  call.setAttribute("list", `calls-${id}`)
  const message = field("拒绝的说明", textInput(`message-${id}`, draft.message, keep("message")))
  message.hidden = draft.as !== "refuse"
  const kind = choice(`kind-${id}`, KINDS, draft.as, (as) => {
    draft.as = as
    message.hidden = as !== "refuse"
  })

  return h(
    "div",
    { className: "call-faults" },
    faults.calls.length > 0 &&
      list(faults.calls, (fault) =>
        h(
          "div",
          { className: "row" },
          h("span", { className: "small" }, describe(fault)),
          button("撤销", () => set(faults.calls.filter((other) => other !== fault)))
        )
      ),
    h(
      "div",
      { className: "fields" },
      field("方法或地址", call),
      field("怎样", kind),
      message,
      field(
        "延迟（毫秒）",
        textInput(`delay-${id}`, draft.delayMs, keep("delayMs"), { inputMode: "numeric" })
      ),
      field("次数", choice(`times-${id}`, TIMES, draft.times, keep("times"))),
      button("添加故障", () => set([faultOf(draft), ...faults.calls]), { id: `add-${id}` })
    ),
    h(
      "datalist",
      { id: `calls-${id}` },
      calls.map((value) => h("option", { value }))
    )
  )
}
