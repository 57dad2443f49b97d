import { useAtomValue } from "@effect/atom-react/Hooks"
import type { QuickTurnAttachment } from "@quarnix/contracts/ai/quickConversation"
import { createContext, use, useState } from "react"
import { View } from "react-native"
import { FileCard } from "../../feed/replies/attachments/FileCard"
import { AppText } from "../../theme/text/AppText"
import { recognisedText } from "../attachments/quickAttachment"
import { quickTurnsAtom } from "../cells/quickChatAtoms"
import { RecognisedTextSheet } from "./RecognisedTextSheet"

/** The conversation whose messages are drawn. */
export const QuickConversationContext = createContext("")

const NONE: ReadonlyArray<QuickTurnAttachment> = []

function Attachments({ attachments }: { readonly attachments: ReadonlyArray<QuickTurnAttachment> }) {
  const [read, setRead] = useState<{
    readonly attachment: QuickTurnAttachment
    readonly isVisible: boolean
  } | null>(null)
  return (
    <View className="max-w-full items-end gap-1.5 pt-1">
      {attachments.map((attachment, index) => (
        <FileCard
          key={index}
          name={attachment.name}
          details={recognisedText(attachment.ocrText)}
          spoken={`${attachment.name}，${recognisedText(attachment.ocrText)}，查看全文`}
          onPress={() => setRead({ attachment, isVisible: true })}
        />
      ))}
      {read && (
        <RecognisedTextSheet
          attachment={read.attachment}
          visible={read.isVisible}
          onClose={() => setRead({ ...read, isVisible: false })}
          onDismissed={() => setRead(null)}
        />
      )}
    </View>
  )
}

/** Shows the attachments under a question. Under an answer, names the computer that gave it. */
function QuickMessageExtra({ messageId }: { readonly messageId: string }) {
  const conversationId = use(QuickConversationContext)
  const colon = messageId.lastIndexOf(":")
  const [turnId, part] = [messageId.slice(0, colon), messageId.slice(colon + 1)]
  // Attachments and origin stay the same objects while an answer grows, so this is not drawn again.
  const attachments = useAtomValue(
    quickTurnsAtom(conversationId),
    (turns) => turns.find(({ turn }) => turn.id === turnId)?.turn.user.attachments ?? NONE
  )
  const computer = useAtomValue(quickTurnsAtom(conversationId), (turns) => {
    const turn = turns.find((stored) => stored.turn.id === turnId)?.turn
    return turn?.ranOn === "desktop" ? turn.deviceLabel || "电脑" : null
  })
  if (part === "user") return attachments.length > 0 && <Attachments attachments={attachments} />
  return (
    computer !== null && (
      <AppText className="text-xs text-foreground-muted">{`在电脑上回答 · ${computer}`}</AppText>
    )
  )
}

/** Draws the extra of a message, for the feed's context. */
export const quickMessageExtra = (messageId: string) => <QuickMessageExtra messageId={messageId} />
