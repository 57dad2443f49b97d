import type { ReactNode } from "react"
import { ScrollView, View } from "react-native"
import { listKeyboard } from "../../theme/views/listKeyboard"
import { PaperDocument } from "../paper/sheet/PaperDocument"
import { PAPER } from "../paper/sheet/paperLook"
import { useDocReaderBarInset } from "./DocReaderBar"
import { DocumentWatermark } from "./DocumentWatermark"
import { CutShortNote } from "./TextNotes"
import type { DocReader } from "./useDocReader"

interface PaperReaderProps {
  readonly reader: DocReader
  readonly isCutShort: boolean
  readonly children?: ReactNode
}

/** A pleading on a sheet of paper, which is never too wide to be read with ease. */
export function PaperReader({ children, isCutShort, reader }: PaperReaderProps) {
  const { page, paper } = reader
  const bottom = useDocReaderBarInset()
  return (
    <ScrollView
      {...page.ofScroll}
      // Focusable, so that the keyboard can scroll it.
      tabIndex={0}
      {...listKeyboard}
      contentContainerStyle={{ paddingHorizontal: PAPER.marginX, paddingTop: 8, paddingBottom: bottom + 16 }}
    >
      <View {...page.ofContent} className="w-full max-w-[720px] self-center">
        {isCutShort && <CutShortNote />}
        <PaperDocument {...paper} />
        <View className="px-2">
          <DocumentWatermark />
          {children}
        </View>
      </View>
    </ScrollView>
  )
}
