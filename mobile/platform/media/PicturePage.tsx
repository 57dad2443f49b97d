import { WebView } from "react-native-webview"
import { picturePageHtml } from "./picturePageHtml"

interface PicturePageProps {
  readonly uri: string
  readonly name: string
  readonly onShown: () => void
  readonly onError: () => void
}

/**
 * Shows a picture as a browser does: as wide as the screen, scrolled by a finger and enlarged by two, with every letter
 * sharp. The system's own views shrink a long screenshot until nothing on it can be read, and in full size it would need more
 * memory than the app has. A web view draws only what is visible, in a process of its own.
 */
export function PicturePage({ name, onError, onShown, uri }: PicturePageProps) {
  return (
    <WebView
      testID="picture-page"
      source={{ html: picturePageHtml(uri, name), baseUrl: "file:///" }}
      allowFileAccess
      javaScriptEnabled={false}
      domStorageEnabled={false}
      incognito
      style={{ backgroundColor: "black" }}
      onLoadEnd={onShown}
      onRenderProcessGone={onError}
    />
  )
}
