import { act } from "./actions.js"
import { button, card, check, choice, field, h, panel, textInput } from "./elements.js"

const ANSWERS = [
  ["", "正常"],
  ["unauthorized", "401 登录失效"],
  ["blocked", "403 账号不可用"],
  ["busy", "429 请求太频繁"],
  ["html", "500 返回一张网页"],
  ["silence", "一直不应答"],
  ["half", "应答只到一半"]
]

const DELAYS = [
  [0, "不延迟"],
  [500, "0.5 秒"],
  [2000, "2 秒"],
  [10_000, "10 秒"],
  [30_000, "30 秒"]
]

const COMMANDS = [
  ["", "正常执行"],
  ["drop-before", "执行前断线"],
  ["drop-after", "执行后断线"],
  ["refuse", "拒绝，并说明原因"]
]

const serviceFaults = (id, faults, set) => [
  field(
    "应答",
    choice(`answer-${id}`, ANSWERS, faults.answer?.as ?? "", (as) =>
      set({ answer: as === "" ? null : { ...faults.answer, as } })
    )
  ),
  field(
    "延迟",
    choice(`delay-${id}`, DELAYS, faults.delayMs, (delayMs) => set({ delayMs }))
  ),
  faults.answer !== null &&
    check(`once-${id}`, "只影响下一个请求", faults.answer.times === 1, (once) =>
      set({ answer: { as: faults.answer.as, ...(once ? { times: 1 } : {}) } })
    )
]

const countFaults = (faults) =>
  Object.values(faults).filter((value) => (Array.isArray(value) ? value.length > 0 : Boolean(value))).length

export const accountService = ({ accountFaults: faults }) =>
  card(
    "账号服务",
    null,
    panel(
      "faults-account",
      "制造故障",
      countFaults(faults),
      h(
        "div",
        { className: "faults" },
        serviceFaults("account", faults, (change) => act("PATCH", "account/faults", change)),
        h(
          "div",
          { className: "buttons wide" },
          button("让所有登录过期", () => act("POST", "account/expire-tokens")),
          countFaults(faults) > 0 && button("恢复正常", () => act("DELETE", "account/faults"))
        )
      )
    )
  )

const REFUSAL = "电脑正忙，请稍后再试。"

export const computerFaults = ({ environmentId: id, capabilities, faults }) => {
  const set = (change) => act("PATCH", `computers/${id}/faults`, change)
  const happen = (label, name) => button(label, () => act("POST", `computers/${id}/${name}`))
  const { nextCommand, capabilitiesOff } = faults
  return panel(
    `faults-${id}`,
    "制造故障",
    countFaults(faults),
    h(
      "div",
      { className: "faults" },
      serviceFaults(id, faults, set),
      field(
        "下一条命令",
        choice(`command-${id}`, COMMANDS, nextCommand?.type ?? "", (type) =>
          set({
            nextCommand: type === "" ? null : { type, ...(type === "refuse" ? { message: REFUSAL } : {}) }
          })
        )
      ),
      nextCommand?.type === "refuse" &&
        field(
          "拒绝的说明",
          textInput(`refusal-${id}`, nextCommand.message, (message) =>
            set({ nextCommand: { type: "refuse", message } })
          )
        ),
      h(
        "div",
        { className: "wide" },
        check(`tickets-${id}`, "拒绝发放连接票据", faults.refuseTickets, (refuseTickets) =>
          set({ refuseTickets })
        ),
        check(`silent-${id}`, "接受连接，但一言不发", faults.silentSockets, (silentSockets) =>
          set({ silentSockets })
        ),
        check(`other-${id}`, "自称是另一台电脑", faults.reportedEnvironmentId !== null, (other) =>
          set({ reportedEnvironmentId: other ? "another-computer" : null })
        )
      ),
      h(
        "div",
        { className: "buttons wide" },
        happen("立即断线", "drop-sockets"),
        happen("让令牌过期", "expire-tokens"),
        happen("发一条无法解读的记录", "undecodable-record"),
        countFaults(faults) > 0 && button("恢复正常", () => act("DELETE", `computers/${id}/faults`))
      ),
      h(
        "div",
        { className: "wide" },
        panel(
          `capabilities-${id}`,
          "关闭能力",
          capabilitiesOff.length,
          h(
            "div",
            { className: "capabilities" },
            capabilities.map((name) =>
              check(`${name}-${id}`, name, capabilitiesOff.includes(name), (off) =>
                set({
                  capabilitiesOff: off
                    ? [...capabilitiesOff, name]
                    : capabilitiesOff.filter((other) => other !== name)
                })
              )
            )
          )
        )
      )
    )
  )
}
