import { ControlPill } from "../../theme/views/ControlPill"
import { ControlPillMenu } from "../../theme/views/menu/ControlPillMenu"

interface ComposerAttachmentButtonProps {
  readonly disabled: boolean
  /** False if only photographs can be chosen. */
  readonly supportsFiles: boolean
  readonly onPickMedia: () => void
  readonly onPickFiles: () => void
}

/** The "+" of a small field: it opens a short menu instead of a sheet. */
export function ComposerAttachmentButton(props: ComposerAttachmentButtonProps) {
  const { disabled, onPickFiles, onPickMedia, supportsFiles } = props
  const button = { icon: "plus", accessibilityLabel: "添加附件", disabled } as const
  return supportsFiles && !disabled ? (
    <ControlPillMenu
      accessibilityLabel="添加附件"
      actions={[
        { id: "photos", title: "照片图库", image: "photo" },
        { id: "files", title: "选择文件", image: "folder" }
      ]}
      onPressAction={({ nativeEvent }) => (nativeEvent.event === "files" ? onPickFiles : onPickMedia)()}
    >
      <ControlPill {...button} />
    </ControlPillMenu>
  ) : (
    <ControlPill {...button} onPress={onPickMedia} />
  )
}
