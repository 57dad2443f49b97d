import { type ReactNode, useState } from "react"
import { haptics } from "../../../platform/screen/haptics"
import { useWhenLeft } from "../../../theme/navigation/useWhenLeft"
import { FileSheet } from "./FileSheet"
import { MediaPreview } from "./MediaPreview"
import { type OpenedFile, OpenFileContext } from "./openedFile"

interface Opened {
  readonly file: OpenedFile
  /** A sheet keeps what it says while it goes away. */
  readonly isVisible: boolean
}

/** Whatever is inside can open a file, over all of the screen. */
export function FileOpener({ children }: { readonly children: ReactNode }) {
  const [opened, setOpened] = useState<Opened | null>(null)
  const [open] = useState(() => (file: OpenedFile) => {
    haptics.selection().catch(() => undefined)
    // The first of two hurried presses counts.
    setOpened((last) => (last?.isVisible ? last : { file, isVisible: true }))
  })
  const forget = () => setOpened(null)
  useWhenLeft(forget)
  return (
    <OpenFileContext value={open}>
      {children}
      {opened?.file.kind === "file" && (
        <FileSheet
          file={opened.file}
          visible={opened.isVisible}
          onClose={() => setOpened({ ...opened, isVisible: false })}
          onDismissed={forget}
        />
      )}
      {opened !== null && opened.file.kind !== "file" && <MediaPreview file={opened.file} onClose={forget} />}
    </OpenFileContext>
  )
}
