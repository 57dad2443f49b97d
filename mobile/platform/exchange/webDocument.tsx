import type { ComponentType } from "react"
import { WebView } from "react-native-webview"

interface WebDocumentProps {
  readonly url: string
  /** How much the reader has enlarged the app's own texts; 1 for not at all. */
  readonly textScale: number
  /** Which addresses may be read here. Every other link is given to `onLeave`, and the page stays. */
  readonly mayShow: (url: string) => boolean
  readonly onLeave: (url: string) => void
  /** How much has been loaded, from 0 to 1. */
  readonly onProgress: (fraction: number) => void
  readonly onShown: (url: string) => void
  /** `reason` is the status that the server answered with, or what the system says of the failure, if it says anything. */
  readonly onFailure: (reason: number | string | undefined) => void
}

const decideOnEveryLink = ["*"]

/** Reads a page of the net. It runs no scripts, and nothing of it or of the reader is kept. */
export const WebDocument: ComponentType<WebDocumentProps> = ({
  mayShow,
  onFailure,
  onLeave,
  onProgress,
  onShown,
  textScale,
  url
}) => (
  <WebView
    source={{ uri: url }}
    javaScriptEnabled={false}
    domStorageEnabled={false}
    cacheEnabled={false}
    cacheMode="LOAD_NO_CACHE"
    incognito
    sharedCookiesEnabled={false}
    thirdPartyCookiesEnabled={false}
    setSupportMultipleWindows={false}
    textZoom={Math.round(textScale * 100)}
    allowsBackForwardNavigationGestures
    style={{ backgroundColor: "transparent" }}
    // The view would open links that are not on this list by itself, whatever kind they are.
    originWhitelist={decideOnEveryLink}
    onShouldStartLoadWithRequest={(request) => {
      if (mayShow(request.url)) return true
      onLeave(request.url)
      return false
    }}
    onLoadStart={() => onProgress(0.05)}
    onLoadProgress={({ nativeEvent }) => onProgress(nativeEvent.progress)}
    onLoadEnd={({ nativeEvent }) => {
      onProgress(0)
      if (mayShow(nativeEvent.url)) onShown(nativeEvent.url)
    }}
    onError={({ nativeEvent }) => onFailure(nativeEvent.description || undefined)}
    // A separate process draws the page. If the system ends it, the view stays empty.
    onRenderProcessGone={() => onFailure(undefined)}
    onHttpError={({ nativeEvent }) => {
      if (mayShow(nativeEvent.url)) onFailure(nativeEvent.statusCode)
    }}
  />
)
