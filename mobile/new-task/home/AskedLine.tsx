import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { ComposerCaseLine } from "../../composer/toolbar/ComposerControls"
import { type NamedProject, namesItsComputer } from "../../connection/caseNames"
import { useWorkspaceState } from "../../connection/computers/environments"
import { useReachability } from "../../connection/computers/reachability"
import { useAbsence } from "../../connection/computers/tabEnvironments"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { AppText } from "../../theme/text/AppText"
import { AfterAMoment } from "../../theme/views/AfterAMoment"

const WHY_NOT_YET = { here: "", soon: "正在连接这台电脑…", away: "连上这台电脑后，就能在这里提问。" } as const

/** Stands in place of the field until the computer's cases are known. On the line above, another place can be chosen. */
export const WhyNotYet = ({
  environmentId,
  needsCase
}: {
  readonly environmentId: string
  readonly needsCase: boolean
}) => {
  const reachability = useReachability(EnvironmentId.make(environmentId))
  const why = needsCase ? "先选择案件，再提问。" : WHY_NOT_YET[reachability]
  return (
    <AfterAMoment>
      <AppText className="text-base text-foreground-muted">{why}</AppText>
    </AfterAMoment>
  )
}

/** Whose case the question is about, and which of several computers answers it. */
export function AskedLine({
  environmentId,
  ofCase,
  onAskPhone,
  onChooseCase,
  onChooseComputer
}: {
  /** Null for what belongs to no case. */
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
