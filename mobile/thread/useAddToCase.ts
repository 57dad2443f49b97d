import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useNavigation } from "@react-navigation/native"

/** Leads to the choice of the case that a conversation should belong to. */
export const useAddToCase = (thread: ScopedThreadRef): (() => void) => {
  const navigation = useNavigation()
  return () =>
    navigation.navigate("NewTaskSheet", {
      screen: "NewTask",
      params: { selectionMode: "add-to-project", ...thread }
    })
}
