import { type ReactNode, useLayoutEffect, useRef, useState } from "react"
import { whyAway } from "../../../connection/away"
import { isConnectionFailure } from "../../../connection/connectionFailure"
import { tick } from "../../../platform/screen/tick"
import { useScreenWorks } from "../../../theme/navigation/useScreenWork"
import { useWhenLeft } from "../../../theme/navigation/useWhenLeft"
import { showTopToast } from "../../../theme/overlays/topToast"
import { userFacingErrorText } from "../../../theme/text/errorTexts"
import { type ComputerFile, isMeant, readAtPress } from "../computerFile"
import { FileSharesContext, nameOfSource, ONLY_AT_COMPUTER } from "../useFileShare"
import { DrawingPreview } from "./DrawingPreview"
import { FileSheet } from "./FileSheet"
import { MediaPreview } from "./MediaPreview"
import { type OpenedDrawing, type OpenedFile, OpenFileContext } from "./openedFile"

/** If the computer takes longer than this to answer, the user is told that the file is being opened. */
const PATIENCE_MS = 600

interface Opened {
  readonly file: OpenedFile | OpenedDrawing
  /** False while a sheet slides away, which still names the file. */
  readonly isVisible: boolean
}

interface FileOpenerProps {
  /** Opens the page of a file that has one, and says whether it has. */
  readonly openPage?: (file: OpenedFile) => boolean
  readonly children: ReactNode
}

/**
 * Lets everything inside it open files: pictures, drawings and videos in full screen, papers on their own page. A file that is
 * being shared still arrives after its row was scrolled away.
 */
export function FileOpener({ children, openPage }: FileOpenerProps) {
  const [opened, setOpened] = useState<Opened | null>(null)
  const latestOpenPage = useRef(openPage)
  useLayoutEffect(() => {
    latestOpenPage.current = openPage
  })
  const shares = useScreenWorks()
  const show = (file: OpenedFile | OpenedDrawing) => {
    if (file.kind === "file" && latestOpenPage.current?.(file)) return
    // The first of two hurried presses counts.
    setOpened((last) => (last?.isVisible ? last : { file, isVisible: true }))
  }
  const showIfMeant = (file: OpenedFile, source: ComputerFile) =>
    shares.run(
      `open ${nameOfSource(file.source)}`,
      async (signal) => {
        // The message is repeated until the answer is here, as it goes away by itself.
        const telling = setInterval(() => !signal.aborted && showTopToast("正在打开…"), PATIENCE_MS)
        const isIt = await isMeant(source, readAtPress).finally(() => clearInterval(telling))
        if (signal.aborted) return
        if (isIt) show(file)
        else showTopToast(ONLY_AT_COMPUTER)
      },
      (error) =>
        showTopToast(isConnectionFailure(error) ? whyAway() : userFacingErrorText(error, ONLY_AT_COMPUTER))
    )
  const [open] = useState(() => (file: OpenedFile | OpenedDrawing) => {
    tick()
    // The views of pictures and films check this themselves, as the file may be on this phone.
    if (file.kind === "file" && "resource" in file.source && file.source.namesake !== undefined)
      void showIfMeant(file, file.source)
    else show(file)
  })
  const forget = () => setOpened(null)
  useWhenLeft(forget)
  return (
    <OpenFileContext value={open}>
      <FileSharesContext value={shares}>{children}</FileSharesContext>
      {opened !== null &&
        (opened.file.kind === "drawing" ? (
          <DrawingPreview drawing={opened.file.drawing} onClose={forget} />
        ) : opened.file.kind === "file" ? (
          <FileSheet
            file={opened.file}
            visible={opened.isVisible}
            onClose={() => setOpened({ ...opened, isVisible: false })}
            onDismissed={forget}
          />
        ) : (
          <MediaPreview file={opened.file} onClose={forget} />
        ))}
    </OpenFileContext>
  )
}
