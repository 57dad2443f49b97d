import type { AccountDevice, AccountTokenResponse } from "@quarnix/contracts/account/accountService"
import type * as Effect from "effect/Effect"
import { useCallback, useEffect, useRef, useState } from "react"
import { runtime } from "../../persistence/runtime"
import { accountClient } from "../accountClient"
import type { AccountServiceError } from "../accountErrors"
import { authClientMetadata } from "../clientMetadata"
import { getDeviceId } from "../device/deviceId"
import { signIn } from "../signingIn"
import {
  afterRequest,
  afterTick,
  emptyFieldsText,
  EMPTY_LOGIN_FORM,
  inviteToSend,
  type LoginForm,
  whileBusy,
  withCodeSent,
  withFailure
} from "./loginForm"

const getAccountDevice = async (): Promise<AccountDevice> => ({
  id: await getDeviceId(),
  label: authClientMetadata().label ?? "安卓手机",
  platform: "android"
})

const tokenRequest = (
  { code, mode, password, phone }: LoginForm,
  device: AccountDevice
): Effect.Effect<AccountTokenResponse, AccountServiceError> => {
  switch (mode) {
    case "password":
      return accountClient.passwordLogin(phone, password, device)
    case "reset":
      return accountClient.resetPassword(phone, code, password, device)
    default:
      return accountClient.verify(phone, code, device)
  }
}

/** The sign-in form and what its two buttons do. One request runs at a time. */
export const useLoginForm = () => {
  const [form, setForm] = useState(EMPTY_LOGIN_FORM)
  /** A busy phone may draw what was typed only after the press that sends it. */
  const latest = useRef(form)
  const change = useCallback((next: (current: LoginForm) => LoginForm) => {
    latest.current = next(latest.current)
    setForm(latest.current)
  }, [])
  const isRunning = useRef(false)

  const run = async (emptyFields: string | null, request: () => Promise<void>) => {
    // Two quick touches may both find the button as it was drawn before the first.
    if (isRunning.current) return
    if (emptyFields !== null) return change((current) => ({ ...current, error: emptyFields }))
    isRunning.current = true
    const { mode } = latest.current
    change(whileBusy)
    await request().catch((failure: unknown) => change((current) => withFailure(current, failure, mode)))
    isRunning.current = false
    change(afterRequest)
  }

  const { countdown } = form
  useEffect(() => {
    if (countdown === 0) return
    const startedAt = Date.now()
    const timer = setTimeout(() => change((current) => afterTick(current, Date.now() - startedAt)), 1000)
    return () => clearTimeout(timer)
  }, [change, countdown])

  return {
    form,
    change,
    sendCode: (onSent: () => void) => {
      const sent = latest.current
      return run(emptyFieldsText(sent, ["phone"]), async () => {
        const { retryAfter } = await runtime.runPromise(
          accountClient.requestCode(sent.phone, inviteToSend(sent))
        )
        change((current) => withCodeSent(current, sent.phone, retryAfter))
        onSent()
      })
    },
    submit: () => {
      const sent = latest.current
      return run(emptyFieldsText(sent), async () =>
        signIn(await runtime.runPromise(tokenRequest(sent, await getAccountDevice())))
      )
    }
  }
}
