import { useState } from "react"
import { Pressable, TextInput, View } from "react-native"
import { useAfterTyping } from "../presses/useAfterTyping"
import { AppText } from "../text/AppText"
import { DialogWindow } from "./DialogWindow"

const LONGEST_NAME = 80

interface RenameDialogProps {
  readonly visible: boolean
  readonly title: string
  readonly initialTitle: string
  /** Called with the name as typed. The owner hides the dialog, here and in `onCancel`. */
  readonly onSave: (name: string) => void
  readonly onCancel: () => void
}

function OpenRenameDialog({ title, initialTitle, onSave, onCancel }: Omit<RenameDialogProps, "visible">) {
  // The typed name is kept here and not in the window, which is gone while a link has led to another screen.
  const [typed, setTyped] = useState<string | null>(null)
  const name = typed ?? initialTitle
  const empty = name.trim() === ""
  const save = useAfterTyping(() => {
    if (!empty) onSave(name)
  })
  return (
    <DialogWindow onBack={onCancel} className="px-5">
      <AppText accessibilityRole="header" className="font-orvel-semibold text-lg">
        {title}
      </AppText>
      <TextInput
        autoFocus
        accessibilityLabel="名称"
        value={name}
        onChangeText={setTyped}
        maxLength={LONGEST_NAME}
        placeholder="输入名称"
        placeholderTextColorClassName="accent-placeholder"
        returnKeyType="done"
        onSubmitEditing={save}
        className="mt-4 min-h-12 rounded-xl bg-subtle px-3 font-sans text-base text-foreground"
      />
      <View className="mt-4 flex-row justify-end gap-2">
        <Pressable
          accessibilityRole="button"
          onPress={onCancel}
          className="min-h-11 items-center justify-center rounded-full px-4 active:bg-subtle"
        >
          <AppText className="text-base">取消</AppText>
        </Pressable>
        <Pressable
          accessibilityRole="button"
          disabled={empty}
          onPress={save}
          className="min-h-11 items-center justify-center rounded-full bg-primary px-4 active:opacity-70"
        >
          <AppText className="font-orvel-medium text-base text-primary-foreground">保存</AppText>
        </Pressable>
      </View>
    </DialogWindow>
  )
}

/**
 * Starts from the current name whenever it opens. Until something is typed, it follows that name: a new conversation gets one from
 * its agent after some seconds.
 */
export function RenameDialog({ visible, ...dialog }: RenameDialogProps) {
  return visible && <OpenRenameDialog {...dialog} />
}
