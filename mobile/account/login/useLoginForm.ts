import type { AccountDevice, AccountTokenResponse } from "@quarnix/contracts/account/accountService"
import type * as Effect from "effect/Effect"
import { useEffect, useRef, useState } from "react"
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
  const isRunning = useRef(false)

  const run = async (
    emptyFields: string | null,
    request: () => Promise<void>,
    inviteSent: string | undefined
  ) => {
    // Two quick touches may both find the button as it was drawn before the first.
    if (isRunning.current) return
    if (emptyFields !== null) return setForm((current) => ({ ...current, error: emptyFields }))
    isRunning.current = true
    setForm(whileBusy)
    await request().catch((failure: unknown) =>
      setForm((current) => withFailure(current, failure, form.mode, inviteSent))
    )
    isRunning.current = false
    setForm(afterRequest)
  }

  const { countdown } = form
  useEffect(() => {
    if (countdown === 0) return
    const startedAt = Date.now()
    const timer = setTimeout(() => setForm((current) => afterTick(current, Date.now() - startedAt)), 1000)
    return () => clearTimeout(timer)
  }, [countdown])

  return {
    form,
    change: setForm,
    sendCode: (onSent: () => void) => {
      const invite = inviteToSend(form)
      const request = async () => {
        const { retryAfter } = await runtime.runPromise(accountClient.requestCode(form.phone, invite))
        setForm((current) => withCodeSent(current, form.phone, retryAfter, invite))
        onSent()
      }
      return run(emptyFieldsText(form, ["phone"]), request, invite)
    },
    submit: () => {
      const request = async () =>
        signIn(await runtime.runPromise(tokenRequest(form, await getAccountDevice())))
      return run(emptyFieldsText(form), request, form.inviteSent)
    }
  }
}
