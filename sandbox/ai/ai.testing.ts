import { accountService } from "../account/accountService.ts"
import { openTestPlace, serveTogether } from "../http/services.testing.ts"
import { aiService } from "./aiService.ts"

/** The AI service and the accounts that may use it, at one address. Answers come as fast as they are read. */
export const startTestAi = async () => {
  const place = openTestPlace()
  const { accounts } = place
  const ai = aiService(accounts, { paceMs: 1 })
  return {
    ...place,
    ai,
    origin: await serveTogether(place, [accountService(accounts), ai]),
    /** Signs a phone in to the account of that number, which may be new. */
    signIn: (phone = accounts.known()[0]!.phone) => {
      accounts.invites.create(Date.now())
      accounts.requestCode(phone, accounts.invites.open(Date.now())[0]?.code)
      const [message] = accounts.smsCodes.messages(Date.now())
      return accounts.verify(phone, message!.code, { id: "phone", label: "手机", platform: "android" })
    }
  }
}

export type TestAi = Awaited<ReturnType<typeof startTestAi>>
