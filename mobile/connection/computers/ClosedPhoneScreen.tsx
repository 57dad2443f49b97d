import { useState } from "react"
import { getAccountUserId } from "../../account/accountSession"
import { signOut } from "../../account/signOut"
import { AuthPage } from "../../theme/auth/AuthPage"
import { AuthButton, AuthHeading } from "../../theme/auth/AuthParts"
import { useAuthPalette } from "../../theme/auth/authStyle"
import { AppText } from "../../theme/text/AppText"
import { succeededOrAlert } from "../succeededOrAlert"
import { useAtomCommand } from "../useAtomCommand"
import { openPhoneTo, useCheckAccessAgain } from "./computersAccess"

const TEXTS = {
  foreign: {
    title: "另一个账号的电脑",
    detail:
      "这部手机上保存的是另一个账号的电脑。继续使用当前账号，需要先移除这些电脑，手机上保存的案件、会话和材料会一起删除。电脑里的内容不受影响。",
    proceed: "移除并继续"
  },
  unreadable: {
    title: "暂时无法读取本机保存的电脑",
    detail: "尚未确认它们属于当前账号，暂不显示。",
    proceed: "再试一次"
  }
} as const

/** Shown in place of the app if the computers on this phone belong to another account, or if that can't be read. */
export default function ClosedPhoneScreen({ isUnreadable }: { readonly isUnreadable: boolean }) {
  const open = useAtomCommand(openPhoneTo)
  const checkAgain = useCheckAccessAgain()
  const { muted } = useAuthPalette()
  const [isOpening, setIsOpening] = useState(false)
  const { detail, proceed, title } = TEXTS[isUnreadable ? "unreadable" : "foreign"]

  const removeAndOpen = async () => {
    const userId = getAccountUserId()
    if (userId === null) return
    setIsOpening(true)
    succeededOrAlert(await open(userId), "没能移除这些电脑", "请再试一次。")
    setIsOpening(false)
  }

  return (
    <AuthPage>
      <AuthHeading title={title} />
      <AppText className="mt-2 text-sm" style={{ color: muted }}>
        {detail}
      </AppText>
      <AuthButton
        label={proceed}
        isBusy={isOpening}
        onPress={isUnreadable ? checkAgain : () => void removeAndOpen()}
      />
      <AuthButton variant="secondary" label="退出登录" disabled={isOpening} onPress={() => void signOut()} />
    </AuthPage>
  )
}
