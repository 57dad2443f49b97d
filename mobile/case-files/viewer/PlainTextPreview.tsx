import type { ProjectReadFileResult } from "@quarnix/contracts/workspace/projectFiles"
import { View } from "react-native"
import { stripCaseFileDedupeSuffix } from "../../docket/caseFileExtension"
import { AppText } from "../../theme/text/AppText"
import { LongList } from "../../theme/views/LongList"
import { READING_WIDTH } from "../../theme/views/Screen"
import { CutShortNote, LegacyDesktopHint } from "./TextNotes"

/**
 * How many lines are drawn as one text. Only texts near the screen are drawn, and a selection stays within one of them.
 */
const LINES_AT_ONCE = 60

const piecesOf = (text: string): ReadonlyArray<string> => {
  const lines = text.split("\n")
  return Array.from({ length: Math.ceil(lines.length / LINES_AT_ONCE) }, (_, index) =>
    lines.slice(index * LINES_AT_ONCE, (index + 1) * LINES_AT_ONCE).join("\n")
  )
}

/** Files written by programs often have columns, which need letters of one width. */
const isColumned = (path: string) => /\.(?:json|xml|csv|log)$/i.test(stripCaseFileDedupeSuffix(path))

interface PlainTextPreviewProps {
  readonly text: ProjectReadFileResult
  readonly bottomInset: number
  /** True if the computer hands out no files. */
  readonly isLegacy: boolean
}

export function PlainTextPreview({ bottomInset, isLegacy, text }: PlainTextPreviewProps) {
  const { contents, relativePath, truncated } = text
  const [face, width] = isColumned(relativePath) ? ["font-mono", "w-full"] : ["font-sans", READING_WIDTH]
  return (
    <View accessibilityLabel="文件内容" className="min-h-0 flex-1 bg-sheet">
      <LongList
        data={piecesOf(contents)}
        keyExtractor={(_, index) => String(index)}
        estimatedItemSize={1400}
        contentContainerStyle={{ padding: 18, paddingBottom: bottomInset }}
        {...(truncated && {
          ListHeaderComponent: (
            <View>
              <View className={width}>
                <CutShortNote />
              </View>
            </View>
          )
        })}
        {...(isLegacy && { ListFooterComponent: LegacyDesktopHint })}
        renderItem={({ item }) => (
          <AppText selectable className={`${width} ${face} text-sm leading-relaxed`}>
            {item}
          </AppText>
        )}
      />
    </View>
  )
}
