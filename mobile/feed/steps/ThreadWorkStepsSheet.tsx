import { use, useState } from "react"
import { MarkdownFilesContext } from "../../markdown/media/markdownFiles"
import { ComposerBottomSheet } from "../../theme/overlays/ComposerBottomSheet"
import { ComposerSheetScrollView } from "../../theme/overlays/ComposerSheetScrollView"
import { useWindowHeight } from "../../theme/views/useWindowHeight"
import type { WorkStepsSheetContent } from "./workSteps"
import { WorkStepsSheetStep } from "./WorkStepsSheetStep"

const MOST_OF_WINDOW = 0.62

interface ThreadWorkStepsSheetProps {
  /** Null once the steps have left the feed. */
  readonly content: WorkStepsSheetContent | null
  readonly visible: boolean
  readonly onClose: () => void
  readonly onDismissed: () => void
}

/** Steps one below the other, each to be opened. Mount a new one for other steps. */
export function ThreadWorkStepsSheet(props: ThreadWorkStepsSheetProps) {
  const { content, onClose, onDismissed, visible } = props
  const files = use(MarkdownFilesContext)
  const maxHeight = useWindowHeight() * MOST_OF_WINDOW
  // While the sheet slides away, it keeps its contents.
  const [shown, setShown] = useState(content)
  if (content !== null && content !== shown) setShown(content)
  const { steps = [], title = "" } = content ?? shown ?? {}
  return (
    <ComposerBottomSheet visible={visible} title={title} onClose={onClose} onDismissed={onDismissed}>
      {/* A sheet may be drawn far from the conversation that it belongs to. */}
      <MarkdownFilesContext value={files}>
        <ComposerSheetScrollView style={{ maxHeight }} contentContainerClassName="pb-3">
          {steps.map((step, index) => (
            <WorkStepsSheetStep
              key={step.id}
              step={step}
              first={index === 0}
              last={index === steps.length - 1}
            />
          ))}
        </ComposerSheetScrollView>
      </MarkdownFilesContext>
    </ComposerBottomSheet>
  )
}
