import { describe, expect, it } from "vitest"
import { AccountServiceError } from "../accountErrors"
import {
  afterTick,
  callsPhoneNew,
  EMPTY_LOGIN_FORM,
  emptyFieldsText,
  inviteToSend,
  type LoginForm,
  type LoginMode,
  phoneDigits,
  withCodeSent,
  withFailure,
  withMode,
  withText
} from "./loginForm"

const refusal = (code: string, retryAfter?: number) =>
  new AccountServiceError({ code, status: 400, message: "不行", ...(retryAfter && { retryAfter }) })

it.each([
  ["+86 138 0013 8000", "13800138000"],
  ["0086-138-0013-8000", "13800138000"],
  ["138 0013 8000", "13800138000"],
  ["86138", "86138"],
  ["13800138000123", "13800138000"]
])("the number %s is %s", (typed, phone) => {
  expect(phoneDigits(typed)).toBe(phone)
})

it("a number typed with its country, digit by digit, ends as the number", () => {
  const typed = Array.from("8613800138000").reduce((text, digit) => phoneDigits(text + digit), "")
  expect(typed).toBe("13800138000")
})

describe("an invite", () => {
  it("that is asked for is no error, and is then sent", () => {
    const asked = withFailure({ ...EMPTY_LOGIN_FORM, error: "旧" }, refusal("invite_required"), "code")
    expect(asked).toMatchObject({ isInviteRequested: true, error: null })
    const given = withText(asked, "inviteCode", " WELCOME ")
    expect(inviteToSend(given)).toBe("WELCOME")
    expect(withFailure(given, refusal("invite_invalid"), "code", "WELCOME").error).toBe("不行")
  })

  it.each(["invite_required", "invite_exhausted"])(
    "that was typed after a code was asked for is not called wrong: %s",
    (code) => {
      const registering = withMode(EMPTY_LOGIN_FORM, "register")
      const sent = withCodeSent(registering, "138", 60, "USED UP")
      const late = withText(sent, "inviteCode", "WELCOME")
      const errorOf = (form: LoginForm) => withFailure(form, refusal(code), "register", form.inviteSent).error
      expect(errorOf(late)).toBe("邀请码还没有提交，请重新获取验证码")
      expect(errorOf(withCodeSent(late, "138", 60, "WELCOME"))).toBe("不行")
    }
  )

  it("is not spoken of to who wants to replace a password", () => {
    const form = withFailure(EMPTY_LOGIN_FORM, refusal("invite_required"), "reset")
    expect(form).toMatchObject({ isInviteRequested: false, error: "这个号码还没注册" })
  })

  it("is not sent by who signs in or resets a password, and is asked for until the form is gone", () => {
    const registering = withText(withMode(EMPTY_LOGIN_FORM, "register"), "inviteCode", "WELCOME")
    expect(inviteToSend(withMode(registering, "reset"))).toBeUndefined()
    expect(inviteToSend(withMode(registering, "code"))).toBe("WELCOME")
    expect(inviteToSend(withText(EMPTY_LOGIN_FORM, "inviteCode", "WELCOME"))).toBeUndefined()
  })
})

it("a number is called new until it has been sent a code, and again once the service asks for an invite", () => {
  const typed = withText(withMode(EMPTY_LOGIN_FORM, "register"), "phone", "13800138000")
  const sent = withCodeSent(typed, "13800138000")
  const refused = withFailure(sent, refusal("invite_required"), "register")
  const corrected = withText(sent, "phone", "13800138001")
  expect([typed, sent, refused, corrected].map(callsPhoneNew)).toEqual([true, false, true, true])
})

it.each<[LoginMode, string, string]>([
  ["code", "", "请填写手机号、验证码"],
  ["register", "13800138000", "请填写验证码"],
  ["password", "13800138000", "请填写密码"],
  ["reset", "13800138000", "请填写验证码、新密码"]
])("an empty form says what is empty: %s %s", (mode, phone, text) => {
  expect(emptyFieldsText({ ...EMPTY_LOGIN_FORM, mode, phone })).toBe(text)
  const filled = { ...EMPTY_LOGIN_FORM, mode, phone: "1", code: "1", password: "1" }
  expect(emptyFieldsText(filled)).toBeNull()
})

it("another mode keeps the number and the countdown, and drops the code, the password and the error", () => {
  const form: LoginForm = {
    ...withCodeSent(EMPTY_LOGIN_FORM, "138", 2.2),
    phone: "138",
    code: "123456",
    password: "secret",
    error: "验证码不对"
  }
  expect(withMode(form, "password")).toMatchObject({
    mode: "password",
    phone: "138",
    countdown: 3,
    code: "",
    password: "",
    error: null
  })
})

describe("the countdown", () => {
  it.each([
    ["a second", 1003, 59],
    ["a clock that was set back", -3_600_000, 59],
    ["half a minute in another app", 30_400, 30],
    ["an hour in another app", 3_600_000, 0]
  ])("after %s", (_, passedMs, left) => {
    expect(afterTick(withCodeSent(EMPTY_LOGIN_FORM, "138"), passedMs).countdown).toBe(left)
  })

  it.each<[LoginMode, number]>([
    ["code", 900],
    ["reset", 900],
    ["password", 0]
  ])("starts when the service has had enough of a %s, but not of passwords", (mode, countdown) => {
    const form = withFailure(EMPTY_LOGIN_FORM, refusal("rate_limited", 900), mode)
    expect(form).toMatchObject({ countdown, error: "不行" })
  })
})

it("whatever else fails reads as the network", () => {
  expect(withFailure(EMPTY_LOGIN_FORM, new Error("keystore"), "code").error).toBe("网络连接失败，请检查网络")
})
