import { Component, type ReactNode } from "react"
import { useGoBack } from "../theme/navigation/useGoBack"
import { Button } from "../theme/views/Button"
import { EmptyScreen } from "../theme/views/EmptyState"
import { loadScreensAgain } from "./loadedScreen"

function BrokenScreen({ onRetry }: { readonly onRetry: () => void }) {
  const goBack = useGoBack()
  return (
    <EmptyScreen
      title="这个页面出错了"
      detail="已保存的内容不受影响。再试一次；如果还不行，请重新打开应用。"
      actionLabel="再试一次"
      onAction={onRetry}
    >
      <Button className="mt-3" look="quiet" label="返回" onPress={goBack} />
    </EmptyScreen>
  )
}

/** A screen that fails to draw, or to load, must not take the whole app with it. */
export class ScreenErrorBoundary extends Component<{ readonly children: ReactNode }> {
  static getDerivedStateFromError = () => ({ isBroken: true })

  override state = { isBroken: false }

  /** It may be that its code did not arrive. Whoever tries again, or leaves and comes back, has it asked for anew. */
  override componentWillUnmount() {
    if (this.state.isBroken) loadScreensAgain()
  }

  private readonly retry = () => {
    loadScreensAgain()
    this.setState({ isBroken: false })
  }

  override render() {
    return this.state.isBroken ? <BrokenScreen onRetry={this.retry} /> : this.props.children
  }
}
