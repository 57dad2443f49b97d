import { Component, type ReactNode } from "react"
import { View } from "react-native"
import { ControlPill } from "../theme/views/ControlPill"
import { EmptyState } from "../theme/views/EmptyState"
import { useGoBack } from "../theme/navigation/useGoBack"

function BrokenScreen({ onRetry }: { readonly onRetry: () => void }) {
  const goBack = useGoBack()
  return (
    <View className="flex-1 items-center justify-center gap-3 bg-screen px-6">
      <EmptyState
        variant="plain"
        title="这个页面出错了"
        detail="已保存的内容不受影响。再试一次；如果还不行，请重新打开应用。"
        actionLabel="再试一次"
        onAction={onRetry}
      />
      <ControlPill variant="neutral" label="返回" onPress={goBack} />
    </View>
  )
}

/** A screen that fails to draw, or to load, must not take the whole app with it. */
export class ScreenErrorBoundary extends Component<{ readonly children: ReactNode }> {
  static getDerivedStateFromError = () => ({ isBroken: true })

  override state = { isBroken: false }

  override render() {
    return this.state.isBroken ? (
      <BrokenScreen onRetry={() => this.setState({ isBroken: false })} />
    ) : (
      this.props.children
    )
  }
}
