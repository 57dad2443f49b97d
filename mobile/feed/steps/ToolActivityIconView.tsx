import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ToolActivityIcon } from "@quarnix/contracts/providers/toolActivity"
import { use, useState } from "react"
import { View } from "react-native"
import { useAssetUrlState } from "../../connection/assets/assetUrls"
import { MarkdownFilesContext } from "../../markdown/media/markdownFiles"
import { Picture } from "../../markdown/media/Picture"
import { toolActivityPicture } from "../../markdown/sites/favicons"
import { useOptionalThemeAppearance } from "../../theme/appearance/appearance"
import type { RowIcons } from "./workIcons"
import { WorkLogIcon } from "./WorkLogIcon"

interface FallbackProps {
  readonly icon: RowIcons["icon"]
  readonly colorClassName?: string | undefined
}

/** Mount a new one for another address. */
function ToolActivityImage({ uri, ...fallback }: FallbackProps & { readonly uri: string }) {
  const [state, setState] = useState<"loading" | "loaded" | "failed">("loading")
  return (
    <View aria-hidden className="h-5 w-5 items-center justify-center">
      {state !== "loaded" && <WorkLogIcon {...fallback} />}
      {state !== "failed" && (
        <View className="absolute h-4 w-4 overflow-hidden rounded-[3px] opacity-80">
          <Picture
            uri={uri}
            isVisible={state === "loaded"}
            onLoad={() => setState("loaded")}
            onError={() => setState("failed")}
          />
        </View>
      )}
    </View>
  )
}

interface NativeAppIconProps extends FallbackProps {
  readonly environmentId: EnvironmentId
  readonly app: Extract<ToolActivityIcon, { readonly _tag: "native-app" }>["app"]
}

/** The icon of a program, as the computer has it. */
function NativeAppToolActivityIcon({ app, environmentId, ...fallback }: NativeAppIconProps) {
  const state = useAssetUrlState(environmentId, { _tag: "native-app-icon", app })
  if (state._tag !== "Success") return <WorkLogIcon {...fallback} />
  return <ToolActivityImage key={state.url} {...fallback} uri={state.url} />
}

interface ToolActivityIconViewProps extends RowIcons {
  readonly colorClassName?: string | undefined
}

/** The picture that a tool has of its own, else a symbol for its kind of work. */
export function ToolActivityIconView({ toolIcon, ...fallback }: ToolActivityIconViewProps) {
  const files = use(MarkdownFilesContext)
  const appearance = useOptionalThemeAppearance() ?? "light"
  switch (toolIcon?._tag) {
    case "website":
    case "themed-logo": {
      const uri = toolActivityPicture(toolIcon, appearance)
      return uri === null ? (
        <WorkLogIcon {...fallback} />
      ) : (
        <ToolActivityImage key={uri} {...fallback} uri={uri} />
      )
    }
    case "native-app":
      return files === null ? (
        <WorkLogIcon {...fallback} />
      ) : (
        <NativeAppToolActivityIcon {...fallback} environmentId={files.environmentId} app={toolIcon.app} />
      )
    default:
      return <WorkLogIcon {...fallback} />
  }
}
