import { use, useState } from "react"
import { Pressable, View } from "react-native"
import { FileOpener } from "../../markdown/media/opening/FileOpener"
import { MediaVideoPlayer } from "../../markdown/media/opening/MediaVideoPlayer"
import { OpenFileContext } from "../../markdown/media/opening/openedFile"
import { Picture } from "../../markdown/media/Picture"
import { useLocalUri } from "../../markdown/media/useLocalUri"
import { files } from "../../platform/storage/files/files"
import { EmptyScreen, WaitingScreen } from "../../theme/views/EmptyState"
import type { LocalCaseFile } from "../cache/caseFileCache"

function PressablePicture({ file, uri }: { readonly file: LocalCaseFile; readonly uri: string }) {
  const { mimeType, name, path } = file
  const open = use(OpenFileContext)
  const [state, setState] = useState<"loading" | "shown" | "failed">("loading")
  if (state === "failed") {
    return <EmptyScreen title="图片暂时无法显示" detail="图片无法显示，请重试。" />
  }
  const bring = async (copy: Parameters<typeof files.copy>[1]) => {
    await files.copy(path, copy)
    return mimeType
  }
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`查看${name}大图`}
      onPress={() => open?.({ kind: "image", source: { name, mimeType, uri, bring } })}
      className="min-h-0 flex-1 p-4 active:bg-subtle-strong"
    >
      <Picture
        uri={uri}
        isVisible={state === "shown"}
        onLoad={() => setState("shown")}
        onError={() => setState("failed")}
      />
    </Pressable>
  )
}

/** A picture of the case, which opens on all of the screen. */
export function LocalPicture({ file }: { readonly file: LocalCaseFile }) {
  const uri = useLocalUri(file.path)
  return uri === null ? (
    <WaitingScreen text="正在准备图片预览…" />
  ) : (
    <FileOpener>
      <PressablePicture key={uri} file={file} uri={uri} />
    </FileOpener>
  )
}

export function LocalVideo({ file }: { readonly file: LocalCaseFile }) {
  const uri = useLocalUri(file.path)
  const [hasFailed, setHasFailed] = useState(false)
  if (hasFailed) {
    return <EmptyScreen title="视频不可用" detail="可以用其他应用打开。" />
  }
  return uri === null ? (
    <WaitingScreen text="正在准备预览…" />
  ) : (
    <View className="min-h-0 flex-1 p-4">
      <MediaVideoPlayer uri={uri} name={file.name} onError={() => setHasFailed(true)} />
    </View>
  )
}
