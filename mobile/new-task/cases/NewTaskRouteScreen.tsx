import { useAtomValue } from "@effect/atom-react/Hooks"
import { scopedProjectKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { useNavigation, useNavigationState } from "@react-navigation/native"
import { useState } from "react"
import {
  computerPreferences,
  type HomeConversationTarget
} from "../../connection/computers/computerPreferences"
import { displayComputerName } from "../../connection/computers/computerNames"
import { useWorkspaceState } from "../../connection/computers/environments"
import { onceAtATime } from "../../connection/underWay"
import { CONNECTIONS_NEW_SCAN_PARAMS } from "../../pairing/pairingRoutes"
import { choose, usePreferences } from "../../persistence/preferencesState"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { Card } from "../../theme/views/Card"
import { EmptyState, Waiting } from "../../theme/views/EmptyState"
import { Screen } from "../../theme/views/Screen"
import { SettingsSection } from "../../theme/views/SettingsSection"
import type { HomeProjectScope } from "../../thread-list/projects/projectGroups"
import { useSyncingEnvironmentIds } from "../../quick-chat/conversations/useSyncsToComputer"
import { addThreadToProject } from "../../thread/addThreadToProject"
import { selectedEnvironmentIdAtom, selectedProjectAtom, setProject } from "../flow/newTaskFlow"
import { addQuickConversationToProject } from "./addQuickConversationToProject"
import { type CasePickerMode, casePickerEmptyState, casePickerMode } from "./casePickerEmptyState"
import { ProjectFavicon } from "./ProjectFavicon"
import {
  buildProjectPickerGroups,
  getProjectScopeSelectionTarget,
  isHomeProjectRowSelected,
  isSelectedProject,
  isWorkbench,
  PROJECT_PICKER_WORKBENCH_TITLE,
  type ProjectPickerRow,
  scopeWithProjects
} from "./projectPickerGroups"
import { ProjectRow } from "./ProjectRow"
import { useProjectScopes } from "./useProjectScopes"

const addThread = ({ environmentId, id }: ScopedProject, threadId: ThreadId) =>
  addThreadToProject({ environmentId, threadId }, id)

const QUICK: HomeConversationTarget = { kind: "quick" }

/** Those in which a conversation goes into the case that is chosen. */
const MOVES: ReadonlySet<CasePickerMode> = new Set(["add-to-project", "quick-to-project"])

/** What happens with the case that is chosen. The key of the one that is being worked on, if any. */
const useSelectProject = (mode: CasePickerMode) => {
  const navigation = useNavigation()
  const goBack = useGoBack()
  const given = useRouteText("NewTask")
  const isDraftBelow = useNavigationState(({ index, routes }) => routes[index - 1]?.name === "NewTaskDraft")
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
        setProject(project)
        choose(computerPreferences, {
          homeConversationTarget: { kind: "computer", environmentId, projectId }
        })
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
  const { busyKey, select } = useSelectProject(mode)
  const { environments } = useWorkspaceState()
  const flowProject = useAtomValue(selectedProjectAtom)
  const flowEnvironmentId = useAtomValue(selectedEnvironmentIdAtom)
  const home = usePreferences(computerPreferences)
  const target = home && (home.homeConversationTarget ?? QUICK)
  const all = useProjectScopes()
  const syncing = useSyncingEnvironmentIds()
  const mayTake = ({ environmentId }: Pick<ScopedProject, "environmentId">) =>
    mode === "quick-to-project" ? syncing.has(environmentId) : environmentId === threadEnvironmentId
  const scopes = MOVES.has(mode)
    ? all.flatMap(
        (scope) => scopeWithProjects(scope, (project) => !isWorkbench(project) && mayTake(project)) ?? []
      )
    : all

  const row = (scope: HomeProjectScope | ProjectPickerRow, index: number, dimmed = false) => {
    const { key, projects, representative } = scope
    const isOfNoCase = "isWorkbench" in scope && scope.isWorkbench
    const project = getProjectScopeSelectionTarget(scope, threadEnvironmentId ?? flowEnvironmentId)
    const isSelected = {
      "add-to-project": () => false,
      "quick-to-project": () => false,
      home: () =>
        isHomeProjectRowSelected({ target, flowSelectedProject: flowProject, candidates: projects }),
      "new-task": () => isSelectedProject(flowProject, project)
    }[mode]
    const busy = busyKey === scopedProjectKey(project.environmentId, project.id)
    return (
      <ProjectRow
        key={key}
        icon={
          isOfNoCase ? (
            <SymbolView name="bubble.left" size={20} tintColorClassName="accent-icon" />
          ) : (
            <ProjectFavicon project={representative} size={20} />
          )
        }
        title={scope.title}
        detail={projects.length > 1 && !isOfNoCase ? `${projects.length} 个案件` : undefined}
        isFirst={index === 0}
        selected={isSelected()}
        busy={busy}
        disabled={busyKey !== null && !busy}
        dimmed={dimmed}
        onPress={() => select(project)}
      />
    )
  }
  const isGrouped = mode === "home" || mode === "quick-to-project"
  const groups = isGrouped
    ? buildProjectPickerGroups({
        scopes,
        environments: environments.map(({ connectionState, environmentId, environmentLabel }) => ({
          environmentId: EnvironmentId.make(environmentId),
          label: displayComputerName(environmentLabel),
          connected: connectionState === "connected"
        }))
      })
    : []
  return (
    <Screen title={MOVES.has(mode) ? "加入案件" : "选择案件"}>
      {mode === "home" && (
        <Card>
          <ProjectRow
            icon={<SymbolView name="bubble.left" size={20} tintColorClassName="accent-icon" />}
            title={PROJECT_PICKER_WORKBENCH_TITLE}
            detail="不需要电脑"
            isFirst
            selected={target?.kind === "quick"}
            onPress={() => {
              choose(computerPreferences, { homeConversationTarget: QUICK })
              goBack()
            }}
          />
        </Card>
      )}
      {scopes.length === 0 && <NoCases mode={mode} />}
      {!isGrouped && scopes.length > 0 && <Card>{scopes.map((scope, index) => row(scope, index))}</Card>}
      {groups.map(({ environmentId, label, online, rows }) => (
        <SettingsSection
          key={environmentId}
          title={groups.length > 1 ? `${label} · ${online ? "在线" : "离线"}` : undefined}
          card
        >
          {rows.map((each, index) => row(each, index, !online))}
        </SettingsSection>
      ))}
    </Screen>
  )
}
