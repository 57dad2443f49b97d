import { act } from "./actions.js"
import { callFaults } from "./callFaults.js"
import { button, card, check, field, h, panel, textInput } from "./elements.js"

const without = (items, item) => items.filter((other) => other !== item)

/** What can go wrong with any server, at its address among the console's own. */
const faultPanel = (address, server, ...others) => {
  const { buttons, faults, switches, texts } = server
  const id = address.replaceAll("/", "-")
  const set = (change) => act("PATCH", `${address}/faults`, change)
  const count = Object.values(faults).flat().length
  return panel(
    `faults-${id}`,
    "制造故障",
    count,
    h(
      "div",
      { className: "faults" },
      callFaults(id, server, (calls) => set({ calls })),
      switches.length > 0 &&
        h(
          "div",
          {},
          switches.map(({ name, label }) =>
            check(`${name}-${id}`, label, faults.on.includes(name), (on) =>
              set({ on: on ? [...faults.on, name] : without(faults.on, name) })
            )
          )
        ),
      texts.map(({ name, label, text }) =>
        field(
          label,
          textInput(`${name}-${id}`, text, (written) =>
            act("POST", `${address}/texts/${name}`, { text: written })
          )
        )
      ),
      h(
        "div",
        { className: "buttons" },
        buttons.map(({ name, label }) => button(label, () => act("POST", `${address}/${name}`))),
        count > 0 && button("恢复正常", () => act("DELETE", `${address}/faults`))
      ),
      ...others
    )
  )
}

export const serviceCard = ([key, service]) =>
  card(service.name, null, faultPanel(`services/${key}`, { ...service, refusal: "sms_busy" }))

export const computerFaults = (computer) => {
  const { capabilities, environmentId: id, faults } = computer
  const off = faults.capabilitiesOff
  return faultPanel(
    `computers/${id}`,
    { ...computer, refusal: "电脑正忙，请稍后再试。" },
    capabilities.length > 0 &&
      panel(
        `capabilities-${id}`,
        "关闭能力",
        off.length,
        h(
          "div",
          { className: "capabilities" },
          capabilities.map((name) =>
            check(`${name}-${id}`, name, off.includes(name), (isOff) =>
              act("PATCH", `computers/${id}/faults`, {
                capabilitiesOff: isOff ? [...off, name] : without(off, name)
              })
            )
          )
        )
      )
  )
}
