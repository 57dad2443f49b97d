import { BLOCK_EXAMPLES, blockFence, exampleBlock } from "@quarnix/shared/blockExamples"
import { useState } from "react"
import { View } from "react-native"
import { GalleryChoice } from "../../theme/gallery/GalleryChoice"
import { AppText } from "../../theme/text/AppText"
import { BLOCK_ACTION_LABELS, type BlockActionKind } from "../blocks/blockActions"
import { RICH_BLOCK_KINDS } from "../blocks/blockKinds"
import { blockMarkLocalKey } from "../blocks/blockMarks"
import { splitVeskoraMarkdown } from "../blocks/replySegments"
import { parseCanonicalRichBlock } from "../blocks/richBlock"
import { ChoiceDockProvider, ChoiceDockSlot } from "./choice/ChoiceDock"
import { type RichBlockHost, RichBlockHostContext } from "./host/richBlockHost"
import { makeRichBlockHostStore } from "./host/richBlockHostStore"
import { OmittedRichBlockNote } from "./OmittedRichBlockNote"
import { PendingRichBlock } from "./PendingRichBlock"
import { RichBlockView } from "./RichBlockView"

const soon = () => new Promise((resolve) => setTimeout(resolve, 700))

/** Results for checks of provisions. Neighbouring provisions in a card get different ones. */
const CHECKS = [
  {
    label: "原文有出入",
    extra: { status: "differs", officialText: "用人单位违反本法规定解除或者终止劳动合同的，应当支付赔偿金。" }
  },
  { label: "暂时无法核验", extra: { status: "unavailable" } },
  { label: "没有找到", extra: { status: "not_found" } }
]

/** The messages here that ask questions. As in a conversation, one reply of the user answers all of them. */
const ASKING = ["gallery", "docked"]

/** Acts like a conversation on a computer, but sends nothing. */
const makeHost = (): RichBlockHost => {
  const store = makeRichBlockHostStore()
  return {
    key: "gallery",
    store,
    blockActions: new Set(Object.keys(BLOCK_ACTION_LABELS)),
    canSendText: true,
    writtenAt: () => new Date(),
    sendText: async (text) => {
      await soon()
      store.setFollowUps(new Map(ASKING.map((messageId) => [messageId, text])))
      return "sent"
    },
    runBlockAction: async (target) => {
      await soon()
      const done = { label: `已${BLOCK_ACTION_LABELS[target.action as BlockActionKind]}` }
      const outcome =
        target.action === "verify-citation" ? CHECKS[(target.itemIndex ?? 0) % CHECKS.length]! : done
      store.recordMark(blockMarkLocalKey(target), { id: "1", at: new Date().toISOString(), ...outcome })
    }
  }
}

const STATES = [
  { id: "finished", label: "已写完" },
  { id: "streaming", label: "正在写" },
  { id: "pending", label: "刚开始" },
  { id: "omitted", label: "不完整" }
] as const

type State = (typeof STATES)[number]["id"]

const LINES = blockFence("chart", { ...BLOCK_EXAMPLES.chart, type: "line" })

const REPLY = [...RICH_BLOCK_KINDS.map(exampleBlock), LINES].join("\n")

const CHOICE = parseCanonicalRichBlock("choice", JSON.stringify(BLOCK_EXAMPLES.choice))

/** Number of letters that are missing at the end of a broken block. */
const BROKEN_OFF = 12

function Blocks({ state }: { readonly state: State }) {
  return splitVeskoraMarkdown(REPLY, { streaming: false }).map((segment) => {
    if (segment.kind !== "block") return null
    const { block, blockKind, ordinal } = segment
    if (state === "pending") return <PendingRichBlock key={ordinal} kind={blockKind} />
    if (state === "omitted") {
      const source = JSON.stringify(BLOCK_EXAMPLES[blockKind]).slice(0, -BROKEN_OFF)
      return <OmittedRichBlockNote key={ordinal} kind={blockKind} source={source} />
    }
    return (
      <RichBlockView
        key={ordinal}
        block={block}
        messageId="gallery"
        ordinal={ordinal}
        streaming={state === "streaming"}
      />
    )
  })
}

/** Part of the gallery: shows every card that a reply can hold. */
export function BlocksSection() {
  const [host] = useState(makeHost)
  const [state, setState] = useState<State>("finished")
  return (
    <RichBlockHostContext value={host}>
      <GalleryChoice label="回复" options={STATES} chosen={state} choose={setState} />
      <View className="w-full max-w-[760px] gap-1 self-center">
        <Blocks state={state} />
        <ChoiceDockProvider>
          <AppText className="mt-6 text-sm text-foreground-muted">问题另有位置的页面：</AppText>
          {CHOICE && <RichBlockView messageId="docked" ordinal={0} streaming={false} block={CHOICE} />}
          <ChoiceDockSlot />
        </ChoiceDockProvider>
      </View>
    </RichBlockHostContext>
  )
}
