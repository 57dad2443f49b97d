import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import { Component, type ReactNode, useEffect, useEffectEvent, useRef } from "react"
import { useIsPhoneOffline } from "../connection/environmentCatalog"
import { useGoBack } from "../theme/navigation/useGoBack"
import { Button } from "../theme/views/Button"
import { EmptyScreen } from "../theme/views/EmptyState"
import { ScreenNotLoadedError } from "./loadedScreen"

interface BrokenProps {
  readonly onRetry: () => void
}

function BrokenScreen({ detail, onRetry, title }: BrokenProps & Record<"detail" | "title", string>) {
  const goBack = useGoBack()
  return (
    <EmptyScreen title={title} detail={detail} actionLabel="再试一次" onAction={onRetry}>
      <Button className="mt-3" look="quiet" label="返回" onPress={goBack} />
    </EmptyScreen>
  )
}

/** In a browser, a screen's code comes over the network: the screen opens by itself once there is one. */
function MissingScreen({ onRetry }: BrokenProps) {
  const isPhoneOffline = useIsPhoneOffline()
  const wasPhoneOffline = useRef(isPhoneOffline)
  const retry = useEffectEvent(onRetry)
  useEffect(() => {
    if (wasPhoneOffline.current && !isPhoneOffline) retry()
    wasPhoneOffline.current = isPhoneOffline
  }, [isPhoneOffline])
  return isPhoneOffline ? (
    <BrokenScreen
      title={PHONE_OFFLINE}
      detail="这个页面第一次打开需要网络，连上后会自动打开。"
      onRetry={onRetry}
    />
  ) : (
    <BrokenScreen
      title="这个页面没有加载出来"
      detail="可能是网络不稳定。再试一次；如果还不行，请重新打开应用。"
      onRetry={onRetry}
    />
  )
}

/** A screen that fails to draw, or to load, must not take the whole app with it. */
export class ScreenErrorBoundary extends Component<{ readonly children: ReactNode }> {
  static getDerivedStateFromError = (error: unknown) => ({
    failed: error instanceof ScreenNotLoadedError ? "to load" : "to draw"
  })

  override state: { readonly failed: "to load" | "to draw" | null } = { failed: null }

  /** Code that did not load is loaded again. */
  private readonly retry = () => this.setState({ failed: null })

  override render() {
    const { failed } = this.state
    if (failed === null) return this.props.children
    if (failed === "to load") return <MissingScreen onRetry={this.retry} />
    return (
      <BrokenScreen
        title="这个页面出错了"
        detail="已保存的内容不受影响。再试一次；如果还不行，请重新打开应用。"
        onRetry={this.retry}
      />
    )
  }
}
