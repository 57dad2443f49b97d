import { useState } from "react"
import { ActivityIndicator, View } from "react-native"
import { links } from "../../platform/exchange/links"
import { WebDocument } from "../../platform/exchange/webDocument"
import { useAppearancePreferences } from "../../theme/appearance"
import { DEFAULT_BASE_FONT_SIZE } from "../../theme/fontScale"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { AppText } from "../../theme/text/AppText"
import { Button } from "../../theme/views/Button"
import { LoadingStrip } from "../../theme/views/LoadingStrip"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"
import { isLegalDocumentUrl, LEGAL_URL } from "./legalDocuments"

const NAME = "法律信息"

const open = (url: string) => void links.open(url).catch(() => undefined)

const failureText = (reason: number | string | undefined): string =>
  typeof reason === "number" ? `服务端返回状态码 ${reason}。` : (reason ?? "页面无法加载。")

function LegalDocumentError({ onRetry, text }: { readonly text: string; readonly onRetry: () => void }) {
  return (
    <View className="w-full max-w-[360px] flex-1 items-center justify-center gap-3 self-center px-6">
      <SymbolView name="exclamationmark.triangle" size={34} tintColorClassName="accent-icon-muted" />
      <AppText accessibilityRole="header" className="text-center font-orvel-bold text-lg">
        {`无法加载${NAME}`}
      </AppText>
      <AppText
        selectable
        accessibilityLiveRegion="polite"
        className="text-center text-base text-foreground-muted"
      >
        {text}
      </AppText>
      <Button className="mt-2 self-stretch" label="重试" onPress={onRetry} />
      <Button className="self-stretch" look="quiet" label="在浏览器中打开" onPress={() => open(LEGAL_URL)} />
    </View>
  )
}

/** The legal texts, as they stand on the net today. Whatever else they lead to is opened outside. */
export default function SettingsLegalRouteScreen() {
  const [attempt, setAttempt] = useState(0)
  const [progress, setProgress] = useState(0)
  const [problem, setProblem] = useState<string | null>(null)
  const [shownUrl, setShownUrl] = useState(LEGAL_URL)
  const [isShown, setIsShown] = useState(false)
  const { baseFontSize } = useAppearancePreferences().appearance
  const close = useGoBack()
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader
        title={NAME}
        leadingAction={{ icon: "xmark", accessibilityLabel: `关闭${NAME}`, onPress: close }}
        actions={[
          {
            icon: "safari",
            accessibilityLabel: `在外部浏览器中打开${NAME}`,
            onPress: () => open(shownUrl)
          }
        ]}
      />
      {problem === null ? (
        <View className="flex-1">
          {progress > 0 && <LoadingStrip progress={progress} />}
          <WebDocument
            key={attempt}
            url={LEGAL_URL}
            textScale={baseFontSize / DEFAULT_BASE_FONT_SIZE}
            mayShow={isLegalDocumentUrl}
            onLeave={open}
            onProgress={setProgress}
            onShown={(url) => {
              setShownUrl(url)
              setIsShown(true)
            }}
            onFailure={(reason) => {
              setProgress(0)
              setProblem(failureText(reason))
            }}
          />
          {!isShown && (
            <View pointerEvents="none" className="absolute inset-0 items-center justify-center bg-screen">
              <ActivityIndicator accessibilityLabel="正在加载" />
            </View>
          )}
        </View>
      ) : (
        <LegalDocumentError
          text={problem}
          onRetry={() => {
            setProblem(null)
            setIsShown(false)
            setAttempt(attempt + 1)
          }}
        />
      )}
    </View>
  )
}
