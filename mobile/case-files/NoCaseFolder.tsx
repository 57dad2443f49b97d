import { View } from "react-native"
import { EmptyState } from "../theme/views/EmptyState"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"

/** For a conversation whose case has no folder, or is not known. */
export function NoCaseFolder({ onBack }: { readonly onBack: () => void }) {
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader title="案卷文件" onBack={onBack} />
      <View className="flex-1 justify-center px-6">
        <EmptyState title="案卷文件暂不可用" detail="当前会话没有可访问的案件目录，请重新连接电脑后重试。" />
      </View>
    </View>
  )
}
