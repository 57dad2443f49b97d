import { type ComponentRef, useRef, useState } from "react"
import { Pressable, type TextInput, View } from "react-native"
import { useAppearancePreferences } from "../theme/appearance/appearance"
import {
  AuthButton,
  AuthField,
  AuthHeading,
  AuthInput,
  AuthText,
  AuthTextLink
} from "../theme/auth/AuthParts"
import { AuthPage } from "../theme/auth/AuthPage"
import { useAuthPalette } from "../theme/auth/authStyle"
import { DEFAULT_BASE_FONT_SIZE } from "../theme/appearance/fontScale"
import { AppText, type AppTextProps } from "../theme/text/AppText"
import { touchTargetHitSlop } from "../theme/touchTarget"
import {
  asksForInvite,
  callsPhoneNew,
  type LoginMode,
  LONGEST_PASSWORD,
  withMode,
  withText
} from "./loginForm"
import { loadAccountSession, PLEASE_SIGN_IN, SESSION_UNREADABLE } from "./signingIn"
import { useLoginForm } from "./useLoginForm"

type Input = ComponentRef<typeof TextInput>

const TABS = [
  { mode: "code", title: "验证码登录" },
  { mode: "password", title: "密码登录" }
] as const

const SUBMIT_TITLES: Readonly<Record<LoginMode, string>> = {
  code: "登录",
  password: "登录",
  register: "注册并登录",
  reset: "重设并登录"
}

/** Where "返回" leads. The other modes are the first page. */
const BACK: Partial<Readonly<Record<LoginMode, LoginMode>>> = { reset: "password", register: "code" }

/** What the page says around its fields grows with the text size that the user chose. */
function ScaledText({
  size,
  line,
  style,
  ...props
}: AppTextProps & { readonly size: number; readonly line?: number }) {
  const scale = useAppearancePreferences().appearance.baseFontSize / DEFAULT_BASE_FONT_SIZE
  return (
    <AppText
      style={[
        { fontSize: Math.round(size * scale), lineHeight: Math.round((line ?? size * 1.4) * scale) },
        style
      ]}
      {...props}
    />
  )
}

/** Why the user has been signed out. A session that could not be read can be read again. */
function Reason({ reason }: { readonly reason: string }) {
  const { muted } = useAuthPalette()
  const [isReading, setIsReading] = useState(false)
  const text = (
    <ScaledText size={13} line={20} style={{ color: muted }}>
      {reason}
    </ScaledText>
  )
  if (reason !== SESSION_UNREADABLE) return <View style={{ marginTop: 4 }}>{text}</View>

  const readAgain = async () => {
    setIsReading(true)
    await loadAccountSession()
    setIsReading(false)
  }
  return (
    <AuthTextLink
      disabled={isReading}
      onPress={() => void readAgain()}
      style={{ alignSelf: "flex-start", marginTop: 4, ...(isReading && { opacity: 0.55 }) }}
    >
      {text}
    </AuthTextLink>
  )
}

function ModeTabs({
  mode,
  choose
}: {
  readonly mode: LoginMode
  readonly choose: (mode: LoginMode) => void
}) {
  const palette = useAuthPalette()
  return (
    <View
      accessibilityRole="tablist"
      style={{
        marginTop: 30,
        flexDirection: "row",
        gap: 22,
        borderBottomWidth: 1,
        borderBottomColor: palette.separator
      }}
    >
      {TABS.map((tab) => {
        const isSelected = tab.mode === mode
        return (
          <Pressable
            key={tab.mode}
            accessibilityRole="tab"
            aria-selected={isSelected}
            hitSlop={touchTargetHitSlop(75, 38)}
            onPress={() => choose(tab.mode)}
            style={{
              height: 38,
              // Over the rule under all tabs.
              marginBottom: -1,
              borderBottomWidth: 2,
              borderBottomColor: isSelected ? palette.foreground : "transparent"
            }}
          >
            <AuthText
              style={{
                color: isSelected ? palette.foreground : palette.muted,
                fontSize: 15,
                lineHeight: 22,
                fontWeight: isSelected ? "600" : "500"
              }}
            >
              {tab.title}
            </AuthText>
          </Pressable>
        )
      })}
    </View>
  )
}

export default function LoginScreen({ reason }: { readonly reason?: string | undefined }) {
  const palette = useAuthPalette()
  const { form, change, sendCode, submit } = useLoginForm()
  const codeInput = useRef<Input>(null)
  const inviteInput = useRef<Input>(null)
  const passwordInput = useRef<Input>(null)

  const { countdown, error, inviteCode, isBusy, isPasswordVisible, mode } = form
  const choose = (next: LoginMode) => change((current) => withMode(current, next))
  const type = (field: Parameters<typeof withText>[1]) => (text: string) =>
    change((current) => withText(current, field, text))

  const isFirstPage = mode === "code" || mode === "password"
  const hasCode = mode !== "password"
  const hasPassword = mode === "password" || mode === "reset"
  const back = BACK[mode]
  const goOnFromCode = () => {
    if (hasPassword) passwordInput.current?.focus()
    else if (asksForInvite(form) && inviteCode === "") inviteInput.current?.focus()
    else void submit()
  }
  const cannotSend = isBusy || countdown > 0

  return (
    <AuthPage
      footer={
        <AuthText style={{ color: palette.muted, fontSize: 12, textAlign: "center" }}>
          案卷保存在你自己的电脑上
        </AuthText>
      }
    >
      {back && (
        <AuthTextLink onPress={() => choose(back)} style={{ alignSelf: "flex-start", marginBottom: 14 }}>
          <ScaledText size={15} style={{ color: palette.muted }}>
            ‹ 返回
          </ScaledText>
        </AuthTextLink>
      )}
      <AuthHeading title="登录梧岚" subtitle="登录后继续使用你的账户与额度。" />
      {reason && reason !== PLEASE_SIGN_IN ? <Reason reason={reason} /> : null}
      {isFirstPage && <ModeTabs mode={mode} choose={choose} />}

      <AuthField marginTop={isFirstPage ? 20 : 28}>
        <AuthText style={{ color: palette.muted, fontSize: 16, fontVariant: ["tabular-nums"] }}>+86</AuthText>
        <View
          style={{
            width: 1,
            alignSelf: "stretch",
            marginHorizontal: 12,
            marginVertical: 14,
            backgroundColor: palette.separator
          }}
        />
        <AuthInput
          accessibilityLabel="手机号"
          placeholder="手机号"
          value={form.phone}
          onChangeText={type("phone")}
          keyboardType="number-pad"
          inputMode="numeric"
          autoComplete="tel"
          returnKeyType="next"
          submitBehavior="submit"
          onSubmitEditing={() => (hasCode ? codeInput : passwordInput).current?.focus()}
        />
      </AuthField>

      {hasCode && (
        <AuthField>
          <AuthInput
            ref={codeInput}
            accessibilityLabel="验证码"
            placeholder="6 位验证码"
            value={form.code}
            onChangeText={type("code")}
            keyboardType="number-pad"
            inputMode="numeric"
            autoComplete="one-time-code"
            returnKeyType="done"
            submitBehavior="submit"
            onSubmitEditing={goOnFromCode}
          />
          <Pressable
            accessibilityRole="button"
            disabled={cannotSend}
            hitSlop={touchTargetHitSlop(96, 34)}
            onPress={() => void sendCode(() => codeInput.current?.focus())}
            style={({ pressed }) => ({
              height: 34,
              justifyContent: "center",
              paddingHorizontal: 13,
              borderRadius: 17,
              backgroundColor: palette.surface,
              opacity: cannotSend ? 0.55 : pressed ? 0.7 : 1
            })}
          >
            <AuthText
              style={{
                color: palette.foreground,
                fontSize: 13,
                fontWeight: "600",
                fontVariant: ["tabular-nums"]
              }}
            >
              {countdown > 0 ? `${countdown} 秒后重发` : "获取验证码"}
            </AuthText>
          </Pressable>
        </AuthField>
      )}

      {asksForInvite(form) && (
        <>
          <AuthField>
            <AuthInput
              ref={inviteInput}
              accessibilityLabel="邀请码"
              placeholder="邀请码"
              value={inviteCode}
              onChangeText={type("inviteCode")}
              autoCapitalize="characters"
              autoCorrect={false}
              onSubmitEditing={() => void submit()}
            />
          </AuthField>
          {callsPhoneNew(form) && (
            <ScaledText size={13} line={18} style={{ marginTop: 8, color: palette.muted }}>
              这个号码还没注册，填写邀请码即可注册
            </ScaledText>
          )}
        </>
      )}

      {hasPassword && (
        <AuthField>
          <AuthInput
            ref={passwordInput}
            accessibilityLabel={mode === "reset" ? "新密码" : "密码"}
            placeholder={mode === "reset" ? "设置 8–64 位新密码" : "密码"}
            value={form.password}
            onChangeText={type("password")}
            maxLength={LONGEST_PASSWORD}
            secureTextEntry={!isPasswordVisible}
            autoCapitalize="none"
            autoCorrect={false}
            autoComplete={mode === "reset" ? "new-password" : "current-password"}
            onSubmitEditing={() => void submit()}
          />
          <Pressable
            accessibilityRole="button"
            hitSlop={touchTargetHitSlop(40, 30)}
            onPress={() => change((current) => ({ ...current, isPasswordVisible: !isPasswordVisible }))}
            style={{ paddingHorizontal: 7, paddingVertical: 6 }}
          >
            <AuthText style={{ color: palette.muted, fontSize: 13 }}>
              {isPasswordVisible ? "隐藏" : "显示"}
            </AuthText>
          </Pressable>
        </AuthField>
      )}

      {/* Always there, because screen readers announce only what changes inside. */}
      <View accessibilityLiveRegion="polite">
        {error !== null && (
          <ScaledText size={13} line={18} className="mt-3 text-danger-foreground">
            {error}
          </ScaledText>
        )}
      </View>

      <AuthButton label={SUBMIT_TITLES[mode]} isBusy={isBusy} onPress={() => void submit()} />

      {mode === "password" && (
        <AuthTextLink onPress={() => choose("reset")} style={{ marginTop: 18 }}>
          <ScaledText size={14} style={{ color: palette.muted }}>
            忘记密码？
          </ScaledText>
        </AuthTextLink>
      )}
      {isFirstPage && (
        <AuthTextLink onPress={() => choose("register")} style={{ marginTop: mode === "code" ? 18 : 10 }}>
          <ScaledText size={14} style={{ color: palette.muted }}>
            还没有梧岚账号？
            <AppText style={{ color: palette.foreground, fontWeight: "600" }}>注册新账号</AppText>
          </ScaledText>
        </AuthTextLink>
      )}
    </AuthPage>
  )
}
