import type { VeskoraMessageMeta } from "@quarnix/contracts/orchestration/messageMeta"
import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import type { ServerProviderSkill } from "@quarnix/contracts/server/providerStatus"
import { use } from "react"
import { Keyboard, Pressable, View } from "react-native"
import { UserMessageContent } from "../../markdown/UserMessageContent"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import { withoutBlankEnds } from "../../outbox/delivery/attachmentOnlyText"
import { renderAssistantCitationsAsText } from "../../outbox/quotes/assistantCitations"
import { AppText } from "../../theme/text/AppText"
import { copyTextWithHaptic } from "../../theme/text/copyText"
import { OWN_BUBBLE, OWN_MESSAGE } from "../../theme/views/conversation/ownBubble"
import { ControlPillMenu } from "../../theme/views/menu/ControlPillMenu"
import { ReplySkillsContext } from "./AssistantMarkdownSegment"
import { MessageAttachments } from "./attachments/MessageAttachments"
import { QueuedAttachments } from "./attachments/QueuedAttachments"
import { MessageExtraContext } from "./messageExtra"
import { messageShareText } from "./sharing/shareTexts"

/** Labels for a message that was sent to an agent at work ("插话"), or together with a page ("附带 · …"). */
function UserMessageVeskoraTags({ pageContextLabel = "", steering }: VeskoraMessageMeta) {
  const page = pageContextLabel.trim()
  const tags = [...(steering === true ? ["插话"] : []), ...(page === "" ? [] : [`附带 · ${page}`])]
  return tags.map((tag) => (
    <AppText
      key={tag}
      numberOfLines={1}
      className="max-w-full rounded-full bg-subtle px-2 py-0.5 text-xs text-foreground-muted"
    >
      {tag}
    </AppText>
  ))
}

const COPY = { id: "copy", title: "复制", image: "doc.on.doc" } as const
const EDIT = { id: "edit", title: "编辑", image: "pencil" } as const

interface UserMessageProps {
  readonly message: OrchestrationMessage
  /** Files that are still to be sent with the message. */
  readonly queuedAttachments?: ReadonlyArray<DraftComposerAttachment> | undefined
  /** Lets the user edit the message. Absent once it has reached the agent. */
  readonly onEdit?: (() => void) | undefined
}

/** Skills under the names by which the lawyer chose them in the composer. */
const asChosen = (skills: ReadonlyArray<ServerProviderSkill>) =>
  skills.map(({ displayName, name }) => ({ name, label: displayName?.trim() }))

/** A message of the user. A long press offers to copy it. */
export function UserMessage({ message, onEdit, queuedAttachments = [] }: UserMessageProps) {
  const { attachments = [], text, veskora } = message
  const extraOf = use(MessageExtraContext)
  const skills = asChosen(use(ReplySkillsContext))
  const choose = (id: string) => {
    if (id === "edit") onEdit?.()
    else copyTextWithHaptic(messageShareText(text), { target: "message" })
  }
  return (
    <View role="article" aria-label="我" className={OWN_MESSAGE}>
      <ControlPillMenu
        className="max-w-full"
        shouldOpenOnLongPress
        longPressHapticStyle="light"
        actions={onEdit === undefined ? [COPY] : [COPY, EDIT]}
        onPressAction={({ nativeEvent }) => choose(nativeEvent.event)}
      >
        {/* A tap closes the keyboard, as on anything that is said here. */}
        <Pressable accessible={false} tabIndex={-1} onPress={Keyboard.dismiss} className={OWN_BUBBLE}>
          {text.trim() !== "" && (
            <UserMessageContent
              text={withoutBlankEnds(renderAssistantCitationsAsText(text))}
              skills={skills}
            />
          )}
          <MessageAttachments attachments={attachments} />
          <QueuedAttachments attachments={queuedAttachments} />
        </Pressable>
      </ControlPillMenu>
      {veskora && <UserMessageVeskoraTags {...veskora} />}
      {extraOf(message.id)}
    </View>
  )
}
