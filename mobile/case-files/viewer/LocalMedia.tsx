import { use, useState } from "react"
import { Pressable, View } from "react-native"
import { isLongPicture } from "../../markdown/media/displaySize"
import { FileOpener } from "../../markdown/media/opening/FileOpener"
import { MediaVideoPlayer } from "../../markdown/media/opening/MediaVideoPlayer"
import { OpenFileContext } from "../../markdown/media/opening/openedFile"
import { usePictureSize } from "../../markdown/media/opening/usePictureSize"
import { Picture } from "../../markdown/media/Picture"
import { useLocalUri } from "../../markdown/media/useLocalUri"
import { PicturePage } from "../../platform/media/PicturePage"
import { files } from "../../platform/storage/files/files"
import { EmptyScreen, WaitingScreen } from "../../theme/views/EmptyState"
import type { LocalCaseFile } from "../cache/caseFileCache"

interface ShownPictureProps {
  readonly file: LocalCaseFile
  readonly uri: string
}

const PREPARING = "正在准备图片预览…"

function ShownPicture({ file, uri }: ShownPictureProps) {
  const { mimeType, name, path } = file
  const open = use(OpenFileContext)
  const size = usePictureSize(uri)
  const [state, setState] = useState<"loading" | "shown" | "failed">("loading")
  if (state === "failed") {
    return (
      <EmptyScreen
        title="这张图片无法显示"
        detail="文件可能已损坏，或者手机不支持这种格式。可以用其他应用打开。"
      />
    )
  }
  if (size === undefined) return <WaitingScreen text={PREPARING} />
  const shown = { uri, onError: () => setState("failed") }
  if (size && isLongPicture(size)) {
    return <PicturePage {...shown} name={name} onShown={() => setState("shown")} />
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
      <Picture {...shown} isVisible={state === "shown"} onLoad={() => setState("shown")} />
    </Pressable>
  )
}

/** A picture of the case. It opens on all of the screen, or is read here if it is long. */
export function WorkspaceFileImagePreview({ file }: { readonly file: LocalCaseFile }) {
  const uri = useLocalUri(file.path)
  return uri === null ? (
    <WaitingScreen text={PREPARING} />
  ) : (
    <FileOpener>
      <ShownPicture key={uri} file={file} uri={uri} />
    </FileOpener>
  )
}

export function WorkspaceFileVideoPreview({ file }: { readonly file: LocalCaseFile }) {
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
