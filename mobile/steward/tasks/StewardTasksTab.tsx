import { useAtomValue } from "@effect/atom-react/Hooks"
import type {
  VeskoraAssistantCard,
  VeskoraAssistantRoutine
} from "@quarnix/contracts/product/assistantSnapshot"
import { useIsFocused } from "@react-navigation/native"
import { View } from "react-native"
import { whenBack } from "../../connection/away"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { nameCaseAtom } from "../../connection/environmentProjects"
import { SymbolView } from "../../theme/icons/SymbolView"
import { DecidingView } from "../../theme/presses/DecidingView"
import { NewsGuard } from "../../theme/presses/NewsGuard"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { useNow } from "../../theme/time/useNow"
import { Rows } from "../../theme/views/rows/RowGroup"
import { useCaseFacts } from "../cards/useCaseFacts"
import { commandSteward, decideCard, useIsBusy } from "../chat/pressing"
import { toggleAssistantRoutine } from "../data/assistantCommands"
import { queuedIdsAtom, stewardPolicyAtom, stewardReachAtom, useSaid } from "../data/stewardCells"
import { StewardWorkMark } from "../look/StewardWorkMark"
import { Dot, PageCard, PageNote, PageRow, RowText } from "../pages/PageCard"
import { ProgressBar } from "../pages/ProgressBar"
import { RowButton, RowPill } from "../pages/RowButton"
import { StewardPage, type StewardPageProps } from "../pages/StewardPage"
import { assistantCardView } from "../rules/assistantCardView"
import { saidDay } from "../rules/assistantTime"
import { assistantCardActions } from "../rules/cardActions"
import { textOf } from "../rules/payload"
import { isOnlyVerb } from "../rules/receiptLabel"
import { doingRowView, doneRowView, routineRowViews } from "../rules/rowViews"
import { recurringTaskMeta } from "./recurringTask"

interface RowProps {
  readonly environmentId: string
  readonly card: VeskoraAssistantCard
  readonly now: number
}

interface DoingRowProps extends RowProps {
  /** True while the decision waits on the phone, because the computer can't be reached. */
  readonly isQueued: boolean
}

function DoingRow({ card, environmentId, isQueued, now }: DoingRowProps) {
  const palette = useStewardPalette()
  const waits = `等${whenBack(useIsPhoneOffline())}执行`
  const view = assistantCardView(card, now, useCaseFacts(environmentId))
  const { subtitle, title } = doingRowView(card, view, isQueued ? waits : null)
  const { done = 0, total = 0 } = card.progress ?? {}
  return (
    <PageRow>
      <View className="min-w-0 flex-1 gap-2">
        <RowText title={title} subtitle={subtitle ?? "电脑端处理中"} />
        {total > 0 && <ProgressBar done={done} total={total} />}
      </View>
      {isQueued && <SymbolView name="clock" size={15} tintColor={palette.signal} />}
      {total === 0 && !isQueued && <StewardWorkMark size={15} />}
    </PageRow>
  )
}

function DoingCard({ desk: { environmentId }, now }: StewardPageProps & { readonly now: number }) {
  const palette = useStewardPalette()
  const { label } = useAtomValue(stewardReachAtom(environmentId))
  const queuedIds = useAtomValue(queuedIdsAtom(environmentId))
  const doing = useSaid(environmentId, "doing") ?? []
  return (
    <PageCard
      variant="card"
      mark={<Dot color={doing.length > 0 ? palette.signal : palette.slateDot} />}
      title={`进行中 · ${label}`}
      right={`${doing.length} 项`}
    >
      <Rows>
        {doing.map((card) => (
          <DoingRow
            key={card.id}
            card={card}
            environmentId={environmentId}
            isQueued={queuedIds.includes(card.id)}
            now={now}
          />
        ))}
      </Rows>
      {doing.length === 0 && <PageNote>电脑端目前空闲，没有后台执行中的任务。</PageNote>}
    </PageCard>
  )
}

function RecurringCard({ desk: { environmentId }, now }: StewardPageProps & { readonly now: number }) {
  const recurringTasks = useSaid(environmentId, "recurringTasks") ?? []
  const today = useSaid(environmentId, "today") ?? ""
  const nameCase = useAtomValue(nameCaseAtom(environmentId))
  const isOfToday = saidDay(today, now) === "今天"
  return (
    <PageCard icon="clock" title={`定时任务 · ${recurringTasks.length} 项`}>
      <Rows>
        {recurringTasks.map((task) => (
          <PageRow key={task.id}>
            <RowText
              title={task.title}
              subtitle={recurringTaskMeta(
                { ...task, projectTitle: nameCase(task.projectId, task.projectTitle ?? null) },
                { today: isOfToday ? today : null, now }
              )}
              subtitleLines={3}
            />
            {task.status === "active" ? (
              <RowPill label="已启用" look="signal" />
            ) : (
              <RowPill label="已暂停" look="muted" />
            )}
          </PageRow>
        ))}
      </Rows>
      {recurringTasks.length === 0 && <PageNote>还没有定时任务，可在对话里让助理按时盘点或提醒。</PageNote>}
    </PageCard>
  )
}

interface RoutineToggleProps {
  readonly environmentId: string
  readonly routine: VeskoraAssistantRoutine
}

function RoutineToggle({ environmentId, routine: { enabled, id, title } }: RoutineToggleProps) {
  const { v2 } = useAtomValue(stewardReachAtom(environmentId))
  const toggle = () => toggleAssistantRoutine({ environmentId, routineId: id, enabled: !enabled })
  return (
    <RowButton
      label={enabled ? "跟进中" : "已暂停"}
      look={enabled ? "signal" : "muted"}
      accessibilityLabel={`持续跟进：${title}`}
      isOn={enabled}
      disabled={useIsBusy(environmentId, id) || !v2}
      onPress={() => void commandSteward(environmentId, id, toggle)}
    />
  )
}

function RoutinesCard({ desk: { environmentId }, now }: StewardPageProps & { readonly now: number }) {
  const routines = (useSaid(environmentId, "routines") ?? []).filter(({ endedAt }) => !endedAt)
  const views = routineRowViews(routines, now)
  return (
    <PageCard icon="eye" title={`持续跟进 · ${routines.length} 项`}>
      <Rows>
        {routines.map((routine, index) => (
          <DecidingView key={routine.id}>
            <PageRow>
              <RowText title={routine.title} subtitle={views[index]!.subtitle} subtitleLines={3} />
              <RoutineToggle environmentId={environmentId} routine={routine} />
            </PageRow>
          </DecidingView>
        ))}
      </Rows>
      {routines.length === 0 && <PageNote>还没有设持续跟进事项，可在对话里让助理帮你跟进。</PageNote>}
    </PageCard>
  )
}

function DoneRow({ card, environmentId, now }: RowProps) {
  const palette = useStewardPalette()
  const isBusy = useIsBusy(environmentId, card.id)
  const policy = useAtomValue(stewardPolicyAtom(environmentId))
  const view = assistantCardView(card, now, useCaseFacts(environmentId))
  const { subtitle, title } = doneRowView(card, view, now)
  return (
    <>
      {isOnlyVerb(textOf(card.result?.summary, "已办")) ? (
        <SymbolView name="checkmark" size={14} tintColor={palette.ok} />
      ) : (
        <SymbolView name="doc.text" size={14} tintColor={palette.fgMuted} />
      )}
      <RowText title={title} subtitle={subtitle} />
      {assistantCardActions(card, policy).undo && (
        <RowButton
          label="撤销"
          look="plain"
          accessibilityLabel={`撤销：${title}`}
          disabled={isBusy}
          onPress={() => void decideCard(environmentId, card, "undo")}
        />
      )}
    </>
  )
}

function DoneCard({ desk: { environmentId }, now }: StewardPageProps & { readonly now: number }) {
  const doneToday = useSaid(environmentId, "doneToday") ?? []
  const day = saidDay(useSaid(environmentId, "today") ?? "", now)
  return (
    <PageCard icon="checkmark.circle" iconColor="ok" title={`${day}已办 · ${doneToday.length} 项`}>
      <Rows>
        {doneToday.map((card) => (
          <DecidingView key={card.id}>
            <PageRow>
              <DoneRow card={card} now={now} environmentId={environmentId} />
            </PageRow>
          </DecidingView>
        ))}
      </Rows>
      {doneToday.length === 0 && <PageNote>{`${day}还没有已办结的事项。`}</PageNote>}
    </PageCard>
  )
}

/** What the steward does by itself, will do, and has done today. */
export function StewardTasksTab(props: StewardPageProps) {
  const { environmentId } = props.desk
  const now = useNow(useIsFocused())
  const doing = useSaid(environmentId, "doing") ?? []
  const recurring = useSaid(environmentId, "recurringTasks") ?? []
  const routines = useSaid(environmentId, "routines") ?? []
  const doneToday = useSaid(environmentId, "doneToday") ?? []
  const rows = [...doing, ...recurring, ...routines, ...doneToday]
  return (
    <StewardPage {...props}>
      <NewsGuard news={rows.map(({ id }) => id).join()} />
      <DoingCard {...props} now={now} />
      <RecurringCard {...props} now={now} />
      <RoutinesCard {...props} now={now} />
      <DoneCard {...props} now={now} />
    </StewardPage>
  )
}
