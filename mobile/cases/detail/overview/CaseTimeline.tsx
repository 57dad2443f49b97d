import { useState } from "react"
import { View } from "react-native"
import { useAppearancePreferences } from "../../../theme/appearance/appearance"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import { SectionHeading } from "../../../theme/views/SectionHeading"
import { type CaseTimelineNode, placeOfToday } from "../../rules/caseTimeline"
import { DRAWN_AT_ONCE, ShowMore } from "./ShowMore"

const MARKERS: Readonly<Record<CaseTimelineNode["variant"], string>> = {
  now: "h-3.5 w-3.5 items-center justify-center bg-danger",
  key: "h-2.5 w-2.5 bg-foreground",
  done: "h-2.5 w-2.5 bg-foreground-tertiary",
  upcoming: "h-2.5 w-2.5 border-[1.5px] border-foreground-tertiary bg-screen"
}

const TEXTS: Readonly<Record<CaseTimelineNode["variant"], string>> = {
  now: "text-danger-foreground",
  key: "",
  done: "text-foreground-muted",
  upcoming: ""
}

/** The width of the dates, in letters. It is fixed, so that all titles begin at the same place. */
const DATE_WIDTH = 5

function Node({ dateText, subtitle, title, variant }: CaseTimelineNode) {
  const { letterSize } = useAppearancePreferences()
  return (
    <View className="min-h-11 flex-row gap-2 py-2">
      <View className="w-4 items-center pt-1.5">
        <View className={`rounded-full ${MARKERS[variant]}`}>
          {variant === "now" && <View className="h-1.5 w-1.5 rounded-full bg-danger-foreground" />}
        </View>
      </View>
      <AppText
        className={joinClasses("font-orvel-bold text-sm leading-6 tabular-nums", TEXTS[variant])}
        style={{ width: letterSize * DATE_WIDTH }}
      >
        {dateText}
      </AppText>
      <View className="min-w-0 flex-1">
        <AppText
          className={joinClasses(
            "leading-6",
            variant === "now" ? "font-orvel-bold text-sm" : "text-base",
            TEXTS[variant]
          )}
        >
          {title}
        </AppText>
        {subtitle !== null && <AppText className="text-sm text-foreground-muted">{subtitle}</AppText>}
      </View>
    </View>
  )
}

/** The past dates of a case, and those to come. */
export function CaseTimeline({
  ageDays,
  nodes
}: {
  readonly nodes: ReadonlyArray<CaseTimelineNode>
  readonly ageDays: number | null
}) {
  /** How many dates are drawn before today, and from today on. */
  const [most, setMost] = useState({ before: DRAWN_AT_ONCE, after: DRAWN_AT_ONCE })
  if (nodes.length === 0) return null
  const today = placeOfToday(nodes)
  const first = Math.max(0, today - most.before)
  const end = today + most.after
  return (
    <View>
      <SectionHeading
        className="mt-7"
        title="时间线"
        note={ageDays === null ? null : `建档第 ${ageDays} 天`}
      />
      <ShowMore hidden={first} onPress={() => setMost({ ...most, before: most.before + DRAWN_AT_ONCE })} />
      <View>
        {nodes.length > 1 && <View className="absolute bottom-6 left-[7.5px] top-6 w-px bg-border" />}
        {nodes.slice(first, end).map((node) => (
          <Node {...node} key={node.key} />
        ))}
      </View>
      <ShowMore
        hidden={nodes.length - end}
        onPress={() => setMost({ ...most, after: most.after + DRAWN_AT_ONCE })}
      />
    </View>
  )
}
