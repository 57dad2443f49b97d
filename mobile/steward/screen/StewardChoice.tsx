import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import { useKnown } from "../../connection/cachedQuery"
import { assistantAtom } from "../data/assistantAtom"
import { stewardsAtom } from "../data/stewardsAtom"
import { ASSISTANT_BADGE_REFRESH_MS } from "../data/useAssistant"
import { ChipRow } from "../pages/ChipRow"

interface StewardChoiceProps {
  readonly shown: string
  readonly isSeen: boolean
}

/** Says on which computer the steward is that the page shows, and leads to those on the others. */
export function StewardChoice({ isSeen, shown }: StewardChoiceProps) {
  const stewards = useAtomValue(stewardsAtom)
  const navigation = useNavigation()
  useKnown(
    stewards.map(({ environmentId }) => assistantAtom(environmentId)),
    isSeen,
    ASSISTANT_BADGE_REFRESH_MS
  )
  const labels = new Map(
    stewards.map(({ environmentId, label, waiting }) => [
      environmentId,
      waiting > 0 ? `${label} · ${waiting}` : label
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
