import { definePreferences, texts } from "../../persistence/preferences/preferences"

export const connectFirstPreferences = definePreferences({
  /** The accounts whose users would rather begin without a computer. */
  connectOnboardingOptOutAccounts: texts
})

/** Whether to ask for a computer first. False until it is known that there is none, or the page would flash up for every user. */
export const shouldShowConnectFirst = ({
  connectionsReady,
  hasConnections,
  optOutAccounts = [],
  preferencesReady,
  userId
}: {
  readonly userId: string | null
  readonly connectionsReady: boolean
  readonly hasConnections: boolean
  readonly preferencesReady: boolean
  readonly optOutAccounts?: ReadonlyArray<string> | undefined
}): boolean =>
  userId !== null &&
  connectionsReady &&
  !hasConnections &&
  preferencesReady &&
  !optOutAccounts.includes(userId)

export const withConnectFirstOptOut = (
  accounts: ReadonlyArray<string> | undefined = [],
  userId: string
): ReadonlyArray<string> => (accounts.includes(userId) ? accounts : [...accounts, userId])

/** Hides the middle of a phone number: "138 **** 5678". Other texts stay as they are. */
export const connectFirstPhoneLabel = (phone: string): string =>
  phone.replace(/^(\d{3})(?:\*{4}|\d{4})(\d{4})$/, "$1 **** $2")

export const CONNECT_FIRST_STEPS = [
  { title: "在电脑上打开梧岚", detail: "要登录同一个账号" },
  { title: "打开设置里的「手机」", detail: "点「添加手机」，二维码 5 分钟内有效" },
  { title: "用手机扫一下", detail: "电脑上会问一次，点允许" }
] as const
