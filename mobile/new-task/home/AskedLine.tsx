import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { ComposerCaseLine } from "../../composer/toolbar/ComposerControls"
import { type NamedProject, namesItsComputer } from "../../connection/caseNames"
import { useWorkspaceState } from "../../connection/computers/environments"
import { useReachability } from "../../connection/computers/reachability"
import { useAbsence } from "../../connection/computers/tabEnvironments"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"

/** Whose case the question is about, and which of several computers answers it. */
export function AskedLine({
  environmentId,
  ofCase,
  onAskPhone,
  onChooseCase,
  onChooseComputer
}: {
  /** The question's case. Null if it belongs to none. */
  readonly ofCase: Pick<NamedProject, "parts" | "title"> | null
  readonly environmentId: string
  readonly onChooseCase: () => void
  readonly onChooseComputer: () => void
  readonly onAskPhone: () => void
}) {
  const { environments } = useWorkspaceState()
  const asked = environments.find((environment) => environment.environmentId === environmentId)
  const name = asked?.environmentLabel ?? "电脑"
  // Says first that the computer is away, because the end of a long name is cut: another computer could answer at once.
  const isAway = useReachability(EnvironmentId.make(environmentId)) === "away"
  const isPhoneOffline = useIsPhoneOffline()
  const absence = useAbsence(EnvironmentId.make(environmentId))
  const state = isAway && !isPhoneOffline ? absence : undefined
  const computer = state === undefined ? name : `${state} · ${name}`
  if (ofCase === null) {
    return (
      <ComposerCaseLine
        icon="desktopcomputer"
        label={computer}
        accessibilityLabel={`电脑：${computer}`}
        onPress={onChooseComputer}
        removeLabel="不问这台电脑"
        onRemove={onAskPhone}
      />
    )
  }
  const place = namesItsComputer(ofCase) ? state : environments.length > 1 ? computer : undefined
  return (
    <ComposerCaseLine
      label={ofCase.title}
      place={place}
      accessibilityLabel={[`案件：${ofCase.title}`, place].filter(Boolean).join("，")}
      onPress={onChooseCase}
      removeLabel="不关联案件"
      onRemove={onAskPhone}
    />
  )
}
