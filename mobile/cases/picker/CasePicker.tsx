import type { LegendListRef } from "@legendapp/list/react-native"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { type ReactNode, use, useEffect, useRef, useState } from "react"
import { View } from "react-native"
import { ownTitle } from "../../connection/caseNames"
import { useComputerState } from "../../connection/computers/environments"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { useCell } from "../../connection/useCell"
import { type CaseRef, sameCaseRef } from "../../frame/navigation/selectedCase"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { SymbolView } from "../../theme/icons/SymbolView"
import {
  SheetScrollContext,
  useComposerSheetScrollReporter
} from "../../theme/overlays/ComposerSheetScrollView"
import { AppText } from "../../theme/text/AppText"
import { useToday } from "../../theme/time/useNow"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { EmptyState, Waiting } from "../../theme/views/EmptyState"
import { ListNote } from "../../theme/views/ListNote"
import { LongList } from "../../theme/views/LongList"
import { READING_WIDTH } from "../../theme/views/Screen"
import { SearchRow } from "../../theme/views/SearchRow"
import { nothingFoundAtom } from "../data/caseListAtoms"
import { useSearchableTexts } from "../data/useSearchableTexts"
import { Tile } from "../KindTile"
import { caseFinder } from "../rules/caseFilters"
import {
  buildProjectPickerGroups,
  type CaseChoice,
  foundLines,
  NOTHING_LISTED,
  orderOfList,
  type PickerLine
} from "./caseChoices"
import { CaseTile } from "./CaseTile"
import { PickRow } from "./PickRow"
import { type NoCaseReason, whyNoCase } from "./whyNoCase"

const CONVERSATION_TILE = (
  <Tile>
    <SymbolView name="bubble.left" size={20} tintColorClassName="accent-icon" />
  </Tile>
)

const EMPTY_TILE = <Tile className="border border-dashed border-foreground-muted" />

/** How many lines any phone shows without scrolling. */
const SEEN_FROM_THE_TOP = 4

/** What can be chosen in place of a case. */
export interface NoCaseChoice {
  readonly title: string
  readonly detail?: string
  /** True for a conversation outside of any case. */
  readonly isConversation?: boolean
  readonly onPick: () => void
}

export interface CasePickerProps {
  /** The cases to choose from: those of `useCaseChoices` that fit the purpose. */
  readonly choices: ReadonlyArray<CaseChoice>
  /** The chosen case. Null if `noCase` is chosen. */
  readonly chosen?: CaseRef | null | undefined
  /** Stands above the cases, whatever is searched for. */
  readonly noCase?: NoCaseChoice | undefined
  /** True if pressing a case leads to another page, and does not choose it yet. */
  readonly leadsOn?: boolean | undefined
  /** The chosen case while it is being worked on. No other can be chosen meanwhile. */
  readonly busy?: CaseRef | null | undefined
  /** The only computer whose cases can be chosen. */
  readonly environmentId?: EnvironmentId | null | undefined
  /** Why there is nothing to choose, if the computers have cases but none that fits. */
  readonly reason?: NoCaseReason | undefined
  readonly onAddComputer?: (() => void) | undefined
  readonly onPick: (choice: CaseChoice) => void
  /** Draws what can be done with the chosen case. Gets null while a search hides that case: the lawyer would not mean it. */
  readonly renderFoot?: ((inSight: CaseChoice | null) => ReactNode) | undefined
}

function NoCases({
  environmentId = null,
  onAddComputer,
  reason
}: Pick<CasePickerProps, "environmentId" | "onAddComputer" | "reason">) {
  const state = useComputerState(environmentId)
  const { isWaiting, ...why } = whyNoCase(state, reason)
  const canAdd = onAddComputer !== undefined && !state.hasReadyEnvironment && !isWaiting
  return (
    <AfterAMoment>
      <EmptyState {...why} {...(canAdd && { actionLabel: "添加电脑", onAction: onAddComputer })} />
      {isWaiting && <Waiting />}
    </AfterAMoment>
  )
}

/** All cases by computer, whatever is searched for, so that the lines that a search leaves are not drawn anew. */
const useComputers = (choices: ReadonlyArray<CaseChoice>) => {
  const isPhoneOffline = useIsPhoneOffline()
  const [before, setOrder] = useState(NOTHING_LISTED)
  const order = orderOfList(before, choices, isPhoneOffline)
  if (order !== before) setOrder(order)
  return buildProjectPickerGroups(choices, order, isPhoneOffline)
}

/** The one way to choose a case: in a page below its header, or in a sheet. */
export function CasePicker(props: CasePickerProps) {
  const { busy = null, choices, chosen, leadsOn = false, noCase, onPick, renderFoot } = props
  const { bottom } = useSafeAreaInsets()
  const scrolling = useComposerSheetScrollReporter()
  const listRef = useRef<LegendListRef>(null)
  const [query, setQuery] = useState("")
  const today = useToday()
  const texts = useSearchableTexts(query, today)
  const nothingFound = useCell(query.trim() === "" ? null : nothingFoundAtom)
  const isFound = caseFinder(query, texts)
  const isChosen = (choice: CaseChoice) => sameCaseRef(choice, chosen ?? null)
  const lines = foundLines(useComputers(choices), isFound)
  // The list opens at the chosen case, but not at a choice outside of cases: those stand at its end, far from the recent ones.
  const [initialLine] = useState(() =>
    lines.findIndex((line) => line.kind === "case" && line.choice.badge !== null && isChosen(line.choice))
  )
  const beginsBelow = initialLine > SEEN_FROM_THE_TOP
  const reportScrolled = use(SheetScrollContext)
  useEffect(() => reportScrolled(beginsBelow), [beginsBelow, reportScrolled])
  return (
    <>
      <View className={`${READING_WIDTH} min-h-0 flex-1`}>
        {choices.length > 0 && (
          <SearchRow
            label="搜案名、当事人"
            value={query}
            onChange={(next) => {
              setQuery(next)
              // Results are read from the first one on.
              void listRef.current?.scrollToOffset({ offset: 0, animated: false })
            }}
          />
        )}
        <LongList<PickerLine>
          ref={listRef}
          {...scrolling}
          data={lines}
          {...(beginsBelow && {
            initialScrollIndex: { index: initialLine, viewPosition: 0.4 }
          })}
          keyExtractor={({ key }) => key}
          estimatedItemSize={72}
          contentContainerStyle={{ paddingBottom: (renderFoot ? 0 : bottom) + 24 }}
          ListHeaderComponent={
            noCase && (
              <View>
                <PickRow
                  title={noCase.title}
                  detail={noCase.detail}
                  tile={noCase.isConversation ? CONVERSATION_TILE : EMPTY_TILE}
                  isChosen={chosen === null}
                  isDisabled={busy !== null}
                  onPress={noCase.onPick}
                />
              </View>
            )
          }
          ListEmptyComponent={
            <View>
              {choices.length > 0 ? <ListNote text={nothingFound ?? "没有找到"} /> : <NoCases {...props} />}
            </View>
          }
          renderItem={({ item }) => {
            if (item.kind === "computer") {
              return (
                <AppText
                  accessibilityRole="header"
                  className="px-4 pt-5 pb-1 font-orvel-medium text-sm text-foreground-muted"
                >
                  {item.title}
                </AppText>
              )
            }
            const { choice, isDimmed } = item
            const isBusy = sameCaseRef(choice, busy)
            return (
              <PickRow
                tile={
                  choice.badge === null ? CONVERSATION_TILE : <CaseTile of={choice} badge={choice.badge} />
                }
                title={ownTitle(choice)}
                detail={choice.detail}
                isChosen={chosen === undefined ? undefined : isChosen(choice)}
                leadsOn={leadsOn}
                isBusy={isBusy}
                isDisabled={busy !== null && !isBusy}
                isDimmed={isDimmed}
                onPress={() => onPick(choice)}
              />
            )
          }}
        />
      </View>
      {renderFoot?.(choices.find((choice) => isChosen(choice) && isFound(choice)) ?? null)}
    </>
  )
}
