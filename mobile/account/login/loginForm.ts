import { userFacingErrorText } from "../../theme/text/errorTexts"
import { AccountServiceError, NO_NETWORK } from "../accountErrors"

/** Signing in with an SMS code or a password, setting a new password, or registering with an invite. */
export type LoginMode = "code" | "password" | "reset" | "register"

export interface LoginForm {
  readonly mode: LoginMode
  readonly phone: string
  readonly code: string
  readonly inviteCode: string
  readonly password: string
  readonly isPasswordVisible: boolean
  /** True once the number has turned out to be new, or the user wants to register. Stays true for as long as the form is open. */
  readonly isInviteRequested: boolean
  /** The number that the service has sent a code to, and so knows. */
  readonly knownPhone: string | null
  /** The invite that was sent with the request for the last code. It is sent at no other time. Empty if there was none. */
  readonly inviteSent: string
  readonly isBusy: boolean
  readonly error: string | null
  /** Seconds until another SMS code may be asked for. */
  readonly countdown: number
}

export const EMPTY_LOGIN_FORM: LoginForm = {
  mode: "code",
  phone: "",
  code: "",
  inviteCode: "",
  password: "",
  isPasswordVisible: false,
  isInviteRequested: false,
  knownPhone: null,
  inviteSent: "",
  isBusy: false,
  error: null,
  countdown: 0
}

const PHONE_DIGITS = 11
const CODE_DIGITS = 6
export const LONGEST_PASSWORD = 64
const SECONDS_BETWEEN_CODES = 60

const digitsOf = (text: string) => text.replace(/\D/g, "")

/** Autofill and address books write the number with its country: "+86 138 0013 8000". */
export const phoneDigits = (text: string): string => {
  const digits = digitsOf(text)
  const national = digits.length > PHONE_DIGITS ? digits.replace(/^(?:00)?86/, "") : digits
  return national.slice(0, PHONE_DIGITS)
}

type Field = "phone" | "code" | "inviteCode" | "password"

const CLEANED: Readonly<Record<Field, (text: string) => string>> = {
  phone: phoneDigits,
  // A whole message may be pasted.
  code: (text) => digitsOf(text).slice(0, CODE_DIGITS),
  inviteCode: (text) => text.trim(),
  password: (text) => text.slice(0, LONGEST_PASSWORD)
}

export const withText = (form: LoginForm, field: Field, text: string): LoginForm => ({
  ...form,
  [field]: CLEANED[field](text),
  error: null
})

export const withMode = (form: LoginForm, mode: LoginMode): LoginForm => ({
  ...form,
  mode,
  code: "",
  password: "",
  error: null,
  isInviteRequested: form.isInviteRequested || mode === "register"
})

export const asksForInvite = ({ isInviteRequested, mode }: LoginForm): boolean =>
  mode === "register" || (mode === "code" && isInviteRequested)

/** Whether to say that the number has no account yet. */
export const callsPhoneNew = ({ inviteCode, knownPhone, phone }: LoginForm): boolean =>
  inviteCode === "" && knownPhone !== phone

/** The fields that must be filled in. The invite is not one of them: only the service knows whose number needs it. */
const NEEDED: Readonly<Record<LoginMode, ReadonlyArray<Exclude<Field, "inviteCode">>>> = {
  code: ["phone", "code"],
  register: ["phone", "code"],
  password: ["phone", "password"],
  reset: ["phone", "code", "password"]
}

/** Names the fields that are still empty; null when none is. */
export const emptyFieldsText = (form: LoginForm, needed = NEEDED[form.mode]): string | null => {
  const names = { phone: "手机号", code: "验证码", password: form.mode === "reset" ? "新密码" : "密码" }
  const empty = needed.filter((field) => form[field] === "")
  return empty.length === 0 ? null : `请填写${empty.map((field) => names[field]).join("、")}`
}

export const inviteToSend = (form: LoginForm): string | undefined =>
  (asksForInvite(form) && form.inviteCode) || undefined

export const whileBusy = (form: LoginForm): LoginForm => ({ ...form, isBusy: true, error: null })

export const afterRequest = (form: LoginForm): LoginForm => ({ ...form, isBusy: false })

export const withCodeSent = (
  form: LoginForm,
  knownPhone: string,
  retryAfter = SECONDS_BETWEEN_CODES,
  inviteSent = ""
): LoginForm => ({
  ...form,
  knownPhone,
  inviteSent,
  countdown: Math.max(1, Math.ceil(retryAfter))
})

/**
 * `sentIn` is the mode in which the request began; the user may have left it since. `inviteSent` is the invite that the service
 * knows: she may have typed another one since.
 */
export const withFailure = (
  form: LoginForm,
  failure: unknown,
  sentIn: LoginMode,
  inviteSent = ""
): LoginForm => {
  if (!(failure instanceof AccountServiceError)) return { ...form, error: NO_NETWORK }
  const { code, retryAfter } = failure
  const mayRegister = sentIn === "code" || sentIn === "register"
  if (mayRegister && form.inviteCode === "" && (code === "invite_required" || code === "invite_invalid")) {
    return { ...form, isInviteRequested: true, knownPhone: null, error: null }
  }
  // The refusal is not about the invite in the field. The service gets that one with the next request for a code.
  if (mayRegister && code.startsWith("invite_") && !["", inviteSent].includes(form.inviteCode)) {
    return { ...form, error: "邀请码还没有提交，请重新获取验证码" }
  }
  // Resetting a password without an account ends in this code. The form then has no field for an invite.
  if (sentIn === "reset" && code === "invite_required") return { ...form, error: "这个号码还没注册" }
  // Only a refused SMS code makes the user wait for the next one. After too many wrong passwords, an SMS code still
  // works.
  const mustWait = code === "rate_limited" && retryAfter !== undefined && sentIn !== "password"
  return {
    ...form,
    ...(mustWait && { countdown: retryAfter }),
    error: userFacingErrorText(failure, "登录失败，请稍后重试")
  }
}

/** Timers stand still while the user reads the code in another app, so more than one second may have passed. */
export const afterTick = (form: LoginForm, passedMs: number): LoginForm => ({
  ...form,
  countdown: Math.max(0, form.countdown - Math.max(1, Math.round(passedMs / 1000)))
})
