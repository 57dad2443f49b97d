import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import { useKnown } from "../../connection/cachedQuery"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { assistantAtom } from "../data/assistantAtom"
import { stewardsAtom } from "../data/stewardsAtom"
import { ASSISTANT_BADGE_REFRESH_MS } from "../data/useAssistant"
import { ChipRow } from "../pages/ChipRow"
import { joined } from "../rules/payload"

interface StewardChoiceProps {
  readonly shown: string
  readonly isSeen: boolean
}

/** Names the computer whose steward is shown, and lets the lawyer switch to another one. */
export function StewardChoice({ isSeen, shown }: StewardChoiceProps) {
  const stewards = useAtomValue(stewardsAtom)
  const { environments } = useTabEnvironments()
  const navigation = useNavigation()
  useKnown(
    stewards.map(({ environmentId }) => assistantAtom(environmentId)),
    isSeen,
    ASSISTANT_BADGE_REFRESH_MS
  )
  const absenceOf = (environmentId: string) =>
    environments.some((each) => each.environmentId === environmentId && each.isTakenOver)
      ? "别处在用"
      : "离线"
  const labels = new Map(
    stewards.map(({ environmentId, isAway, label, waiting }) => [
      environmentId,
      joined([
        isAway ? `${label} ${absenceOf(environmentId)}` : label,
        waiting > 0 ? `${waiting} 项待确认` : null
      ])
    ])
  )
  return (
    <ChipRow
      label="哪台电脑的律师助理"
      values={[...labels.keys()]}
      labelOf={(environmentId) => labels.get(environmentId)!}
      selected={shown}
      margin={16}
      isCentered
      onSelect={(environmentId) =>
        navigation.setParams({ environmentId, projectId: undefined, projectTitle: undefined })
      }
    />
  )
}
