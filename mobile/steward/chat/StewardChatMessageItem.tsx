import { View } from "react-native"
import { whenBack } from "../../connection/away"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { CardDisclosure } from "../cards/parts/CardDisclosure"
import { askFromDesk, followBrief, toggleMessage } from "../desk/deskPresses"
import type { StewardDesk } from "../desk/stewardDesk"
import { useDeskCase } from "../desk/useDeskCase"
import { StewardText } from "../look/StewardText"
import { LawyerBubble, StewardBubble, stewardBubbleWidth } from "../messages/StewardBubbles"
import { formatAssistantClock } from "../rules/assistantTime"
import { patrolTriggerLabel } from "../rules/labels"
import { joined } from "../rules/payload"
import type { ChatRow } from "./chatRows"
import { shouldShowMessageClock, shownMessageText } from "./messageText"

type MessageRow = Extract<ChatRow, { kind: "message" }>

interface StewardChatMessageItemProps {
  readonly desk: StewardDesk
  readonly row: MessageRow
  readonly now: number
}

function PatrolMarker({ text }: { readonly text: string }) {
  const palette = useStewardPalette()
  return (
    <View
      className="self-center"
      style={{
        paddingHorizontal: 12,
        paddingVertical: 4,
        borderRadius: VESKORA_RADIUS.pill,
        backgroundColor: palette.cardBtnBg
      }}
    >
      <StewardText size={12} weight="medium" color="fgSecondary" tabular>
        {text}
      </StewardText>
    </View>
  )
}

/** What stands in place of a message that was nothing but files. */
const FILES_ONLY = "请查看我发来的附件并按需整理。"

function LawyerMessage({ row: { delivery, message } }: { readonly row: MessageRow }) {
  const { attachments = [], content } = message
  const back = whenBack(useIsPhoneOffline())
  const note = { sending: "发送中…", queued: `${back}发送`, there: null }[delivery]
  return (
    <View className="gap-1">
      <LawyerBubble
        text={content.trim() === "" && attachments.length === 0 ? FILES_ONLY : content}
        attached={attachments.map(({ name }) => name)}
      />
      {note !== null && (
        <StewardText size={12} color="fgMuted" style={{ alignSelf: "flex-end", paddingHorizontal: 6 }}>
          {note}
        </StewardText>
      )}
    </View>
  )
}

function StewardMessage({ desk, row }: Pick<StewardChatMessageItemProps, "desk" | "row">) {
  const { hasLaterActivity, isExpanded, isGrowing, message, prevMessage } = row
  const { content, handoffResult, id, routineFinding } = message
  const project = useDeskCase(desk)
  const { maxBriefItems, text, toggle } = shownMessageText(content, {
    expanded: isExpanded,
    hasLaterActivity
  })
  const tag =
    (routineFinding && `跟进发现 · ${routineFinding.title}`) ||
    (handoffResult && `专业岗回流 · ${handoffResult.title}`) ||
    null
  const ownWidth = stewardBubbleWidth(content)
  const toggleExpand = () => toggleMessage(desk, id)
  return (
    <StewardBubble
      content={text}
      isGrowing={isGrowing}
      hasLaterActivity={hasLaterActivity}
      tag={tag}
      width={prevMessage?.patrol && ownWidth === "80%" ? "84%" : ownWidth}
      maxBriefItems={maxBriefItems}
      onExpandBrief={toggleExpand}
      onBriefAction={(link) => followBrief(desk, link)}
      onChoiceSelect={(answer) => void askFromDesk(desk, answer, { projectId: project?.id ?? null })}
      caseTitle={project?.title ?? null}
    >
      {toggle !== null && (
        <CardDisclosure
          label={toggle === "expand" ? "展开全文" : "收起"}
          isOpen={toggle === "collapse"}
          onPress={toggleExpand}
        />
      )}
    </StewardBubble>
  )
}

export function StewardChatMessageItem(props: StewardChatMessageItemProps) {
  const { message, prevMessage } = props.row
  const clock = formatAssistantClock(message.createdAt, props.now)
  if (message.patrol) {
    return <PatrolMarker text={joined([patrolTriggerLabel(message.patrol.trigger), clock])} />
  }
  const showsClock = clock !== null && shouldShowMessageClock(prevMessage, message)
  const isLawyers = message.role === "user"
  const answersSteward =
    isLawyers && !showsClock && prevMessage && prevMessage.role !== "user" && !prevMessage.patrol
  return (
    <View className="gap-3" style={answersSteward && { paddingTop: 6 }}>
      {showsClock && (
        <StewardText size={12} color="fgMuted" tabular style={{ alignSelf: "center" }}>
          {clock}
        </StewardText>
      )}
      {isLawyers ? <LawyerMessage row={props.row} /> : <StewardMessage desk={props.desk} row={props.row} />}
    </View>
  )
}
