import { useAtomValue } from "@effect/atom-react/Hooks"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useReachability } from "../connection/computers/reachability"
import { environmentShell } from "../connection/environmentShells"
import { useRouteText } from "../theme/navigation/useRouteText"
import { EmptyScreen, WaitingScreen } from "../theme/views/EmptyState"

/** Shown when a case has no folder or is not known. Waits first until its computer has listed its cases. */
export const NoCaseFolder = ({ onBack }: { readonly onBack: () => void }) => {
  const environmentId = EnvironmentId.make(useRouteText("CaseFiles")("environmentId") ?? "none")
  const isListed = useAtomValue(environmentShell.stateValueAtom(environmentId)).status === "live"
  const mayCome = useReachability(environmentId) !== "away" && !isListed
  const place = { screenTitle: "案卷文件", onBack }
  return mayCome ? (
    <WaitingScreen {...place} />
  ) : (
    <EmptyScreen
      {...place}
      title="案卷文件暂不可用"
      detail="当前会话没有可访问的案件目录，请重新连接电脑后重试。"
    />
  )
}
