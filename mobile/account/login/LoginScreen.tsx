import { type ComponentRef, useRef } from "react"
import { type TextInput, View } from "react-native"
import { AuthPage } from "../../theme/auth/AuthPage"
import {
  AuthButton,
  AuthField,
  AuthHeading,
  AuthInput,
  AuthText,
  AuthTextLink
} from "../../theme/auth/AuthParts"
import { useAuthPalette } from "../../theme/auth/authStyle"
import { AppText } from "../../theme/text/AppText"
import {
  asksForInvite,
  callsPhoneNew,
  type LoginMode,
  LONGEST_PASSWORD,
  withMode,
  withText
} from "./loginForm"
import {
  CountryCode,
  ModeTabs,
  MutedLink,
  Reason,
  ScaledText,
  SendCodeButton,
  ShowPasswordButton
} from "./LoginParts"
import { useLoginForm } from "./useLoginForm"

type Input = ComponentRef<typeof TextInput>

const SIGNING_IN = { title: "登录梧岚", subtitle: "登录后继续使用你的账户与额度。", submit: "登录" }

const TEXTS: Readonly<Record<LoginMode, typeof SIGNING_IN>> = {
  code: SIGNING_IN,
  password: SIGNING_IN,
  register: { title: "注册梧岚", subtitle: "用手机号和邀请码开通账号。", submit: "注册并登录" },
  reset: { title: "重设密码", subtitle: "用短信验证码设置新密码。", submit: "重设并登录" }
}

/** The mode to which "返回" leads. The modes that are missing here make up the first page, which has no such button. */
const BACK: Partial<Readonly<Record<LoginMode, LoginMode>>> = { reset: "password", register: "code" }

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

  const { submit: submitTitle, subtitle, title } = TEXTS[mode]
  const isFirstPage = mode === "code" || mode === "password"
  const hasCode = mode !== "password"
  const hasPassword = mode === "password" || mode === "reset"
  const back = BACK[mode]
  const goOnFromCode = () => {
    if (hasPassword) passwordInput.current?.focus()
    else if (asksForInvite(form) && inviteCode === "") inviteInput.current?.focus()
    else void submit()
  }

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
      <AuthHeading title={title} subtitle={subtitle} />
      {isFirstPage && (
        <>
          <Reason reason={reason} />
          <ModeTabs mode={mode} choose={choose} />
        </>
      )}

      <AuthField marginTop={isFirstPage ? 20 : 28}>
        <CountryCode />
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
          <SendCodeButton
            countdown={countdown}
            disabled={isBusy || countdown > 0}
            onPress={() => void sendCode(() => codeInput.current?.focus())}
          />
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
              {mode === "register" ? "注册需要邀请码" : "这个号码还没注册，填写邀请码即可注册"}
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
          <ShowPasswordButton
            isVisible={isPasswordVisible}
            onPress={() => change((current) => ({ ...current, isPasswordVisible: !isPasswordVisible }))}
          />
        </AuthField>
      )}

      {/* This view is always there, because screen readers announce only what changes inside. */}
      <View accessibilityLiveRegion="polite">
        {error !== null && (
          <ScaledText size={13} line={18} className="mt-3 text-danger-foreground">
            {error}
          </ScaledText>
        )}
      </View>

      <AuthButton label={submitTitle} isBusy={isBusy} onPress={() => void submit()} />

      {mode === "password" && (
        <MutedLink marginTop={18} onPress={() => choose("reset")}>
          忘记密码？
        </MutedLink>
      )}
      {isFirstPage && (
        <MutedLink marginTop={mode === "code" ? 18 : 10} onPress={() => choose("register")}>
          还没有梧岚账号？
          <AppText style={{ color: palette.foreground, fontWeight: "600" }}>注册新账号</AppText>
        </MutedLink>
      )}
    </AuthPage>
  )
}
