import { EmptyScreen } from "../theme/views/EmptyState"

/** For a conversation whose case has no folder, or is not known. */
export const NoCaseFolder = ({ onBack }: { readonly onBack: () => void }) => (
  <EmptyScreen
    screenTitle="案卷文件"
    onBack={onBack}
    title="案卷文件暂不可用"
    detail="当前会话没有可访问的案件目录，请重新连接电脑后重试。"
  />
)
