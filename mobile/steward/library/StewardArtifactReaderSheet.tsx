import type { VeskoraAssistantArtifact } from "@quarnix/contracts/product/assistantSnapshot"
import { View } from "react-native"
import { showTopToast } from "../../theme/overlays/topToast"
import { useSerifFontsLoaded } from "../../theme/serif/serifFonts"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { tryCopyTextWithHaptic } from "../../theme/text/copyText"
import { changeDesk, type StewardDesk, useDesk } from "../desk/stewardDesk"
import { StewardSerifText } from "../look/StewardSerifText"
import { joined } from "../rules/payload"
import { SheetButton, StewardSheet } from "../sheets/StewardSheet"

function Paper({ paragraphsV2 }: VeskoraAssistantArtifact) {
  const palette = useStewardPalette()
  const isFontLoaded = useSerifFontsLoaded()
  return (
    <View
      className="gap-2.5 px-5 py-5"
      style={{
        borderRadius: VESKORA_RADIUS["3xl"],
        borderWidth: 1,
        borderColor: palette.paperBorder,
        backgroundColor: palette.paperBg
      }}
    >
      {paragraphsV2.map((paragraph, index) => (
        // Two paragraphs may be equal, so the text can't be the key.
        // oxlint-disable-next-line react/no-array-index-key
        <StewardSerifText key={index} selectable isFontLoaded={isFontLoaded}>
          {paragraph}
        </StewardSerifText>
      ))}
    </View>
  )
}

/** Shows a document of the library, which can be copied or shared. The text stays as it was when opened. */
export function StewardArtifactReaderSheet({ desk }: { readonly desk: StewardDesk }) {
  const artifact = useDesk(desk, "artifact")
  if (artifact === null) return null
  const onClose = () => changeDesk(desk, { artifact: null })
  const copy = async () => {
    const text = artifact.paragraphsV2.join("\n\n")
    if (!(await tryCopyTextWithHaptic(text, { target: "steward document" }))) return
    showTopToast("已复制全文")
    onClose()
  }
  return (
    <StewardSheet
      title={artifact.title}
      subtitle={joined([artifact.stage, artifact.caseName, artifact.updatedAt])}
      closeLabel="关闭文书阅读"
      footer={<SheetButton label="复制全文" onPress={() => void copy()} />}
      onClose={onClose}
    >
      <Paper {...artifact} />
    </StewardSheet>
  )
}
