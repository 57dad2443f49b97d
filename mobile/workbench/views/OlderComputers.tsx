import { useAtomValue } from "@effect/atom-react/Hooks"
import { AppText } from "../../theme/text/AppText"
import { olderComputersAtom } from "../data/workbenchAtom"

/** Says whose dates and to-dos are missing among those of the other computers. */
export function OlderComputers() {
  const names = useAtomValue(olderComputersAtom)
  if (names === "") return null
  return (
    <AppText className="text-xs text-foreground-muted">
      {`${names} 的日程和待办不在这里，先在电脑上更新梧岚`}
    </AppText>
  )
}
