import { useAtomValue } from "@effect/atom-react/Hooks"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { compareNames } from "@quarnix/shared/compareNames"
import { StackActions, useIsFocused, useNavigation } from "@react-navigation/native"
import { useEffect, useState } from "react"
import { Pressable, View } from "react-native"
import { useCaseListMeta } from "../../cases/data/useCaseListMeta"
import { CaseTile } from "../../cases/picker/CaseTile"
import { caseEntrySubline } from "../../cases/rules/caseEntrySubline"
import { beginQuestion } from "../../composer/beginQuestion"
import { questionAddress } from "../../composer/questionAddress"
import { ownTitle, titleBesideComputer } from "../../connection/caseNames"
import { computerPreferences } from "../../connection/computers/computerPreferences"
import { CONNECTIONS_NEW_SCAN_PARAMS } from "../../connection/computers/pairingRoutes"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { useProjects } from "../../connection/environmentProjects"
import { environmentSnapshotAtom } from "../../connection/environmentShells"
import { useThreadShells } from "../../connection/environmentThreadShells"
import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"
import { caseBadge } from "../../docket/caseKindBadge"
import { type CaseListEntry, buildCaseListEntries, caseEntryKey } from "../../docket/caseListEntries"
import { dispatchToRoot } from "../../frame/navigation/rootNavigation"
import { beginQuestionIn } from "../../outbox/drafts/questions"
import { choose, usePreferences } from "../../persistence/preferences/preferencesState"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { RowText } from "../../theme/text/AppText"
import { relativeTime } from "../../theme/time/relativeTime"
import { useNow } from "../../theme/time/useNow"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { Button } from "../../theme/views/Button"
import { ControlPill } from "../../theme/views/ControlPill"
import { EmptyScreen, Waiting } from "../../theme/views/EmptyState"
import { ListNote } from "../../theme/views/ListNote"
import { LongList } from "../../theme/views/LongList"
import { READING_WIDTH } from "../../theme/views/Screen"
import { SearchedConversations } from "../../thread-list/list/SearchedConversations"
import { ComputerSections } from "./ComputerSections"
import { resolveComputerRouteSelection } from "./computerSelection"

interface ComputerProps {
  readonly environmentId: EnvironmentId
}

interface CaseRowProps {
  readonly entry: CaseListEntry
  readonly badge: string
  readonly now: number
}

function CaseRow({ badge, entry, now }: CaseRowProps) {
  const navigation = useNavigation()
  const { environmentId, latestActivityAt, projectId, threadCount } = entry
  const title = titleBesideComputer(entry)
  const latestLabel = latestActivityAt && relativeTime(latestActivityAt, now)
  const detail = caseEntrySubline({ threadCount, latestLabel })
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${title}，${detail}`}
      onPress={() => navigation.navigate("CaseThreads", { environmentId, projectId })}
      className="min-h-16 flex-row items-center gap-3 px-4 py-2.5 active:bg-subtle"
    >
      <CaseTile of={entry} badge={badge} />
      <View className="min-w-0 flex-1">
        <RowText className="font-orvel-medium text-base">{title}</RowText>
        <RowText className="text-sm text-foreground-muted">{detail}</RowText>
      </View>
    </Pressable>
  )
}

/** Stands in place of an empty list. It says that there is nothing only after the computer has sent its list. */
function Nothing({ environmentId, of }: ComputerProps & { readonly of: string }) {
  const isTold = useAtomValue(environmentSnapshotAtom(environmentId)) !== null
  const computer = useTabEnvironments().environments.find((each) => each.environmentId === environmentId)
  if (!isTold && (computer?.connectionState === "connected" || computer?.isComing)) return <Waiting />
  return (
    <AfterAMoment>
      <ListNote text={isTold ? `还没有${of}` : `连上这台电脑后，${of}会显示在这里`} />
    </AfterAMoment>
  )
}

/** The room that a list keeps below its last row, because a button floats over its end. */
const BUTTON_ROOM = 68

const useFoot = () => Math.max(useSafeAreaInsets().bottom, 16)

function NewConversationButton({ onPress }: { readonly onPress: () => void }) {
  return (
    <View className="absolute right-4" style={{ bottom: useFoot() }}>
      <ControlPill variant="primary" icon="plus" label="新对话" onPress={onPress} />
    </View>
  )
}

function ComputerCaseList({ environmentId }: ComputerProps) {
  const navigation = useNavigation()
  const foot = useFoot()
  const now = useNow()
  const register = useCaseListMeta(useIsFocused())
  const isHere = (record: ComputerProps) => record.environmentId === environmentId
  const threads = useThreadShells()
  const projects = useProjects()
  const cases = buildCaseListEntries({ projects: projects.filter(isHere), threads: threads.filter(isHere) })
  const chooseCase = () => {
    // A second press, while the choice is still coming in, would open it twice.
    if (!navigation.isFocused()) return
    const ofNoCase = { environmentId, projectId: WORKBENCH_PROJECT_ID }
    const question = beginQuestionIn(ofNoCase)
    // The choice leads back to where the question is written, which covers this screen already.
    navigation.navigate("Home", { question, ...questionAddress(ofNoCase) })
    const choice = { screen: "NewTask", params: { selectionMode: "home", question } }
    dispatchToRoot(navigation, StackActions.push("NewTaskSheet", choice))
  }
  return (
    <>
      <LongList
        data={cases}
        keyExtractor={({ projectId }) => projectId}
        estimatedItemSize={64}
        contentContainerStyle={{ paddingBottom: foot + BUTTON_ROOM }}
        ListEmptyComponent={<Nothing environmentId={environmentId} of="案件" />}
        renderItem={({ item }) => (
          <CaseRow
            entry={item}
            badge={caseBadge(ownTitle(item), register.get(caseEntryKey(item))?.causeOfAction)}
            now={now}
          />
        )}
      />
      <NewConversationButton onPress={chooseCase} />
    </>
  )
}

/** The conversations of a computer that belong to no case. */
function Conversations({ environmentId }: ComputerProps) {
  const navigation = useNavigation()
  const foot = useFoot()
  const workbench = { environmentId, projectId: WORKBENCH_PROJECT_ID }
  const [searchQuery, setSearchQuery] = useState("")
  const threads = useThreadShells().filter(
    (thread) => thread.environmentId === environmentId && thread.projectId === WORKBENCH_PROJECT_ID
  )
  return (
    <>
      <SearchedConversations
        searchQuery={searchQuery}
        onSearch={setSearchQuery}
        threads={threads}
        projects={useProjects()}
        projectFilter={workbench}
        emptyState={<Nothing environmentId={environmentId} of="对话" />}
        bottomInset={foot + BUTTON_ROOM}
      />
      <NewConversationButton onPress={() => beginQuestion(navigation, { kind: "computer", ...workbench })} />
    </>
  )
}

/** Shows one computer at a time: its conversations outside of cases, and its cases. */
export default function ComputerRouteScreen() {
  const navigation = useNavigation()
  const asked = useRouteText("Computer")("tab")
  const last = usePreferences(computerPreferences)
  const { environments, isBeingRead = false } = useTabEnvironments()
  // What a link asks for is chosen once; from then on the user decides.
  useEffect(() => {
    if (asked === null) return
    if (asked === "conversation" || asked === "cases")
      choose(computerPreferences, { computerRouteTab: asked })
    navigation.setParams({ tab: undefined })
  }, [asked, navigation])
  const computers = environments.toSorted((a, b) => compareNames(a.fullName, b.fullName))
  const { environmentId, tab } = resolveComputerRouteSelection({
    preferredEnvironmentId: last?.computerRouteEnvironmentId,
    preferredTab: asked ?? last?.computerRouteTab,
    availableEnvironmentIds: computers.map((computer) => computer.environmentId)
  })
  if (environmentId === undefined && isBeingRead) {
    return (
      <View className="flex-1 bg-screen">
        <Waiting />
      </View>
    )
  }
  return (
    <View className="flex-1 bg-screen">
      {environmentId === undefined ? (
        <EmptyScreen
          title="还没有电脑"
          detail="电脑上的对话和案件会显示在这里"
          actionLabel="添加电脑"
          onAction={() => navigation.navigate("ConnectionsNew", CONNECTIONS_NEW_SCAN_PARAMS)}
        >
          <Button
            look="quiet"
            className="mt-3"
            label="不用电脑也能直接提问"
            onPress={() => navigation.navigate("QuickChats")}
          />
        </EmptyScreen>
      ) : (
        <View className={`min-h-0 flex-1 ${READING_WIDTH}`}>
          <ComputerSections computers={computers} selectedId={environmentId} tab={tab} />
          {tab === "cases" ? (
            <ComputerCaseList key={environmentId} environmentId={environmentId} />
          ) : (
            <Conversations key={environmentId} environmentId={environmentId} />
          )}
        </View>
      )}
    </View>
  )
}
