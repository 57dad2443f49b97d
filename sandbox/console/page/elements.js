/** An element with its properties and children; whatever is null or false is left out. */
export const h = (tag, properties, ...children) => {
  const element = Object.assign(document.createElement(tag), properties)
  element.append(...children.flat().filter((child) => child !== null && child !== false))
  return element
}

export const button = (label, onclick, properties) =>
  h("button", { type: "button", onclick, ...properties }, label)

export const card = (title, aside, ...children) =>
  h("section", { className: "card" }, h("div", { className: "head" }, h("h2", {}, title), aside), ...children)

export const list = (items, draw) =>
  h(
    "ul",
    { className: "rows" },
    items.map((item) => h("li", {}, draw(item)))
  )

export const field = (label, control) => h("label", { className: "field" }, label, control)

export const choice = (id, options, chosen, onchoose) => {
  // A value that a test has set may not be among the options.
  const known = options.some(([value]) => value === chosen) ? options : [...options, [chosen, String(chosen)]]
  const select = h(
    "select",
    { id, onchange: () => onchoose(known[select.selectedIndex][0]) },
    known.map(([value, label]) => h("option", { selected: value === chosen }, label))
  )
  return select
}

export const check = (id, label, checked, onchange) =>
  h(
    "label",
    { className: "check" },
    h("input", { type: "checkbox", id, checked, onchange: (event) => onchange(event.target.checked) }),
    label
  )

export const textInput = (id, value, onsave, properties) =>
  h("input", {
    type: "text",
    id,
    defaultValue: value,
    onchange: (event) => {
      // What is being saved no longer counts as being typed.
      event.target.defaultValue = event.target.value
      void onsave(event.target.value)
    },
    ...properties
  })

/** Which panels are unfolded: they stay so when their card is drawn again. */
const unfolded = new Set()

export const panel = (id, title, badge, ...children) =>
  h(
    "details",
    {
      open: unfolded.has(id),
      ontoggle: (event) => (event.target.open ? unfolded.add(id) : unfolded.delete(id))
    },
    h("summary", { id }, title, badge > 0 && h("span", { className: "badge" }, `${badge} 项`)),
    ...children
  )
