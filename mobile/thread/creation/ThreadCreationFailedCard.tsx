import { StackActions, useNavigation } from "@react-navigation/native"
import { View } from "react-native"
import { onceAtATime } from "../../connection/underWay"
import type { QueuedThreadMessage } from "../../outbox/queue/queuedThreadMessage"
import { AppText } from "../../theme/text/AppText"
import { Button } from "../../theme/views/Button"
import { SpokenAlert } from "../../theme/views/SpokenAlert"
import { takeBackFailedTask } from "./editFailedTask"

interface ThreadCreationFailedCardProps {
  readonly message: QueuedThreadMessage
  readonly reason: string
}

/** Stands where the composer would: a conversation that never began takes no messages. */
export function ThreadCreationFailedCard({ message, reason }: ThreadCreationFailedCardProps) {
  const navigation = useNavigation()
  const edit = () =>
    onceAtATime(`edit-failed-task:${message.messageId}`, async () => {
      const params = await takeBackFailedTask(message)
      // Back must not lead to a conversation that does not exist.
      if (params !== null) {
        navigation.dispatch(StackActions.replace("NewTaskSheet", { screen: "NewTaskDraft", params }))
      }
    })
  return (
    <View accessibilityRole="alert" className="gap-2 rounded-[24px] border border-border bg-card p-5">
      <SpokenAlert text={`无法启动任务，${reason}`} />
      <AppText className="font-orvel-bold text-sm text-danger-foreground">无法启动任务</AppText>
      <AppText className="text-base">{reason}</AppText>
      <AppText className="text-sm text-foreground-muted">你的输入已保存为草稿。</AppText>
      <Button label="编辑任务" onPress={() => void edit()} className="mt-2" />
    </View>
  )
}
