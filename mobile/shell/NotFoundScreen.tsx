import { StackActions, useNavigation } from "@react-navigation/native"
import { EmptyScreen } from "../theme/views/EmptyState"

export default function NotFoundScreen() {
  const navigation = useNavigation()
  return (
    <EmptyScreen
      title="找不到页面"
      actionLabel="返回首页"
      onAction={() => navigation.dispatch(StackActions.popTo("MainTabs"))}
    />
  )
}
