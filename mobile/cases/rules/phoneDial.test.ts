import { expect, it } from "vitest"
import { firstCallableCourtPhone, phoneDialUrl } from "./phoneDial"

it.each([
  ["0571-8739 6120", "tel:057187396120"],
  ["0571-87396114转8801", "tel:057187396114,8801"],
  ["0571-87396114-8801", "tel:057187396114,8801"],
  ["总机：87396114 转 分机 8801", "tel:87396114,8801"],
  ["+86 571 87396114 ext. 12", "tel:+8657187396114,12"],
  ["总机转 0571-87396114", "tel:057187396114"],
  ["总机转 +86 571 87396114 转 8801", "tel:+8657187396114,8801"],
  ["手机/13800138000", "tel:13800138000"],
  ["0571-87396114、87396115", "tel:057187396114"],
  ["13800138000 13900139000", "tel:13800138000"],
  ["138 0013 8000（张）;139 0013 9000（李）", "tel:13800138000"],
  ["87396114 或 87396115", "tel:87396114"],
  ["12368 0571-87396114", "tel:12368"],
  ["0571 87396114 +86 139 0013 9000", "tel:057187396114"],
  ["0086 138 0013 8000", "tel:008613800138000"],
  ["见传票", null]
])("%j is dialled as %j", (phone, url) => {
  expect(phoneDialUrl(phone)).toBe(url)
})

it("calls the first at the court who can be called", () => {
  const contacts = ["", "见传票", "12368"].map((phone) => ({
    id: phone,
    role: "",
    roleLabel: "",
    name: "",
    phone,
    note: null
  }))
  expect(firstCallableCourtPhone(contacts)).toBe("12368")
})
