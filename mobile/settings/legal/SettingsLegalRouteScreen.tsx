import { useState } from "react"
import { View } from "react-native"
import { NO_NETWORK } from "../../connection/away"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { links } from "../../platform/exchange/links"
import { WebDocument } from "../../platform/exchange/webDocument"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { DEFAULT_BASE_FONT_SIZE } from "../../theme/appearance/fontScale"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { Button } from "../../theme/views/Button"
import { EmptyScreen, WaitingScreen } from "../../theme/views/EmptyState"
import { LoadingStrip } from "../../theme/views/LoadingStrip"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"
import { isLegalDocumentUrl, LEGAL_URL } from "./legalDocuments"

const NAME = "法律信息"

const open = (url: string) => void links.open(url).catch(() => undefined)

const failureText = (reason: number | string | undefined): string =>
  typeof reason === "number" ? `服务端返回状态码 ${reason}。` : userFacingErrorText(reason, "页面无法加载。")

/** The legal texts, loaded from the website. Links that lead to other pages open in the browser. */
export default function SettingsLegalRouteScreen() {
  const [attempt, setAttempt] = useState(0)
  const [progress, setProgress] = useState(0)
  const [problem, setProblem] = useState<string | null>(null)
  const [shownUrl, setShownUrl] = useState(LEGAL_URL)
  const [isShown, setIsShown] = useState(false)
  const { baseFontSize } = useAppearancePreferences().appearance
  const isPhoneOffline = useIsPhoneOffline()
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
            <View pointerEvents="none" className="absolute inset-0">
              <WaitingScreen />
            </View>
          )}
        </View>
      ) : (
        <EmptyScreen
          title={`无法加载${NAME}`}
          detail={isPhoneOffline ? NO_NETWORK : problem}
          actionLabel="重试"
          onAction={() => {
            setProblem(null)
            setIsShown(false)
            setAttempt(attempt + 1)
          }}
        >
          <Button className="mt-3" look="quiet" label="在浏览器中打开" onPress={() => open(LEGAL_URL)} />
        </EmptyScreen>
      )}
    </View>
  )
}
