import { useAtomValue } from "@effect/atom-react/Hooks"
import { scopedProjectKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { useNavigation, useNavigationState } from "@react-navigation/native"
import { useState } from "react"
import { View } from "react-native"
import { searchableTextsAtom } from "../../cases/data/caseListAtoms"
import { displayComputerName } from "../../connection/computers/computerNames"
import type { HomeConversationTarget } from "../../connection/computers/computerPreferences"
import { useWorkspaceState } from "../../connection/computers/environments"
import {
  chooseHomeTarget,
  useHomeConversationTarget
} from "../../connection/computers/homeConversationTarget"
import { onceAtATime } from "../../connection/underWay"
import { CONNECTIONS_NEW_SCAN_PARAMS } from "../../pairing/pairingRoutes"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { localDateKey } from "../../theme/pickers/calendarDate"
import { AppText } from "../../theme/text/AppText"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { EmptyState, Waiting } from "../../theme/views/EmptyState"
import { ListNote } from "../../theme/views/ListNote"
import { LongList } from "../../theme/views/LongList"
import { READING_WIDTH } from "../../theme/views/Screen"
import { SearchRow } from "../../theme/views/SearchRow"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"
import type { HomeProjectScope } from "../../thread-list/projects/projectGroups"
import { useSyncingEnvironmentIds } from "../../quick-chat/conversations/useSyncsToComputer"
import { useAsked } from "../../quick-chat/home/useHomeTarget"
import { addThreadToProject } from "../../thread/addThreadToProject"
import { beginNewTask, selectedEnvironmentIdAtom, selectedProjectAtom, setProject } from "../flow/newTaskFlow"
import { addQuickConversationToProject } from "./addQuickConversationToProject"
import { type CasePickerMode, casePickerEmptyState, casePickerMode } from "./casePickerEmptyState"
import { ProjectFavicon } from "./ProjectFavicon"
import {
  buildProjectPickerGroups,
  caseLines,
  findScopes,
  getProjectScopeSelectionTarget,
  groupLines,
  isHomeProjectRowSelected,
  isSelectedProject,
  isWorkbench,
  PROJECT_PICKER_WORKBENCH_TITLE,
  type ProjectPickerLine,
  scopeWithProjects
} from "./projectPickerGroups"
import { ProjectRow } from "./ProjectRow"
import { useProjectScopes } from "./useProjectScopes"

const addThread = ({ environmentId, id }: ScopedProject, threadId: ThreadId) =>
  addThreadToProject({ environmentId, threadId }, id)

const QUICK: HomeConversationTarget = { kind: "quick" }

const NO_CASE_ICON = <SymbolView name="bubble.left" size={20} tintColorClassName="accent-icon" />

/** Those in which a conversation goes into the case that is chosen. */
const MOVES: ReadonlySet<CasePickerMode> = new Set(["add-to-project", "quick-to-project"])

/** What happens with the case that is chosen. The key of the one that is being worked on, if any. */
const useSelectProject = (mode: CasePickerMode) => {
  const navigation = useNavigation()
  const goBack = useGoBack()
  const given = useRouteText("NewTask")
  const isDraftBelow = useNavigationState(({ index, routes }) => routes[index - 1]?.name === "NewTaskDraft")
  const asked = useAsked()
  const [busyKey, setBusyKey] = useState<string | null>(null)

  const add = async (
    project: ScopedProject,
    addTo: (project: ScopedProject, threadId: ThreadId) => Promise<boolean>
  ) => {
    const threadId = given("threadId")
    if (threadId === null) return
    setBusyKey(scopedProjectKey(project.environmentId, project.id))
    const isAdded = await addTo(project, ThreadId.make(threadId))
    setBusyKey(null)
    if (isAdded) goBack()
  }
  const select = (project: ScopedProject) => {
    const { environmentId, id: projectId, title } = project
    switch (mode) {
      case "add-to-project":
        return void onceAtATime("add-thread-to-project", () => add(project, addThread))
      case "quick-to-project":
        return void onceAtATime("add-thread-to-project", () => add(project, addQuickConversationToProject))
      case "home":
        // Text moves along only from where it is seen: it may be about another client.
        if (asked?.kind === "computer") setProject(project)
        else beginNewTask(project)
        chooseHomeTarget({ kind: "computer", environmentId, projectId })
        return goBack()
      case "new-task":
        if (!isDraftBelow) {
          return navigation.navigate("NewTaskSheet", {
            screen: "NewTaskDraft",
            params: { environmentId, projectId, title }
          })
        }
        setProject(project)
        return goBack()
    }
  }
  return { busyKey, select }
}

function NoCases({ mode }: { readonly mode: CasePickerMode }) {
  const navigation = useNavigation()
  const { state } = useWorkspaceState()
  const { detail, loading, title } = casePickerEmptyState(mode, state)
  const canAdd = !MOVES.has(mode) && !state.hasReadyEnvironment && !loading
  return (
    <AfterAMoment>
      <EmptyState
        title={title}
        detail={detail}
        {...(canAdd && {
          actionLabel: "添加电脑",
          onAction: () => navigation.navigate("ConnectionsNew", CONNECTIONS_NEW_SCAN_PARAMS)
        })}
      />
      {loading && <Waiting />}
    </AfterAMoment>
  )
}

/** The cases, for a new task, for the conversations that begin on the home screen, or for one that belongs to none. */
export default function NewTaskRouteScreen() {
  const given = useRouteText("NewTask")
  const mode = casePickerMode(given("selectionMode"))
  const threadEnvironmentId = mode === "add-to-project" ? given("environmentId") : null
  const goBack = useGoBack()
  const { bottom } = useSafeAreaInsets()
  const { busyKey, select } = useSelectProject(mode)
  const { environments } = useWorkspaceState()
  const flowProject = useAtomValue(selectedProjectAtom)
  const flowEnvironmentId = useAtomValue(selectedEnvironmentIdAtom)
  const chosen = useHomeConversationTarget()
  const target = chosen === undefined ? QUICK : chosen
  const [query, setQuery] = useState("")
  const [today] = useState(() => localDateKey(new Date()))
  const texts = useAtomValue(searchableTextsAtom(today))
  const all = useProjectScopes()
  const syncing = useSyncingEnvironmentIds()
  const mayTake = ({ environmentId }: Pick<ScopedProject, "environmentId">) =>
    mode === "quick-to-project" ? syncing.has(environmentId) : environmentId === threadEnvironmentId
  const offered = MOVES.has(mode)
    ? all.flatMap(
        (scope) => scopeWithProjects(scope, (project) => !isWorkbench(project) && mayTake(project)) ?? []
      )
    : all
  const scopes = findScopes(offered, query, texts)
  const lines =
    mode === "home" || mode === "quick-to-project"
      ? groupLines(
          buildProjectPickerGroups({
            scopes,
            environments: environments.map(({ connectionState, environmentId, environmentLabel }) => ({
              environmentId: EnvironmentId.make(environmentId),
              label: displayComputerName(environmentLabel),
              connected: connectionState === "connected"
            }))
          })
        )
      : caseLines(scopes)

  const isSelected = (scope: HomeProjectScope, project: ScopedProject) => {
    if (MOVES.has(mode)) return false
    return mode === "home"
      ? isHomeProjectRowSelected({ target, flowSelectedProject: flowProject, candidates: scope.projects })
      : isSelectedProject(flowProject, project)
  }
  const caseRow = ({ dimmed, isFirst, isLast, scope }: Extract<ProjectPickerLine, { kind: "case" }>) => {
    const { projects, representative, title } = scope
    const isOfNoCase = "isWorkbench" in scope && scope.isWorkbench
    const project = getProjectScopeSelectionTarget(scope, threadEnvironmentId ?? flowEnvironmentId)
    const busy = busyKey === scopedProjectKey(project.environmentId, project.id)
    return (
      <ProjectRow
        icon={isOfNoCase ? NO_CASE_ICON : <ProjectFavicon project={representative} size={20} />}
        title={title}
        detail={projects.length > 1 && !isOfNoCase ? `${projects.length} 个案件` : undefined}
        isFirst={isFirst}
        isLast={isLast}
        selected={isSelected(scope, project)}
        busy={busy}
        disabled={busyKey !== null && !busy}
        dimmed={dimmed}
        onPress={() => select(project)}
      />
    )
  }
  const withoutComputer =
    mode === "home" && query === "" ? (
      <View className="pb-4">
        <ProjectRow
          icon={NO_CASE_ICON}
          title={PROJECT_PICKER_WORKBENCH_TITLE}
          detail="不需要电脑"
          isFirst
          isLast
          selected={target?.kind === "quick"}
          onPress={() => {
            chooseHomeTarget(QUICK)
            goBack()
          }}
        />
      </View>
    ) : null
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader title={MOVES.has(mode) ? "加入案件" : "选择案件"} onBack={goBack} />
      <View className={`${READING_WIDTH} min-h-0 flex-1 gap-3 px-4 pt-2`}>
        {offered.length > 0 && (
          <View className="-mx-4">
            <SearchRow label="搜案名、当事人" value={query} onChange={setQuery} />
          </View>
        )}
        {scopes.length === 0 ? (
          <>
            {withoutComputer}
            {offered.length === 0 ? <NoCases mode={mode} /> : <ListNote text="没找到" />}
          </>
        ) : (
          <LongList<ProjectPickerLine>
            data={lines}
            keyExtractor={({ key }) => key}
            contentContainerStyle={{ paddingBottom: bottom + 24 }}
            ListHeaderComponent={withoutComputer}
            renderItem={({ item }) =>
              item.kind === "computer" ? (
                <AppText
                  accessibilityRole="header"
                  className="px-2 pt-4 pb-2 font-orvel-medium text-sm text-foreground-muted"
                >
                  {item.title}
                </AppText>
              ) : (
                caseRow(item)
              )
            }
          />
        )}
      </View>
    </View>
  )
}
