import { createStaticNavigation, type NavigationState, useNavigation } from "@react-navigation/native"
import { createNativeStackNavigator } from "@react-navigation/native-stack"
import type { ReactNode } from "react"
import { Pressable, ScrollView, useWindowDimensions } from "react-native"
import { deriveLayout } from "../../../frame/workspace/paneGeometry"
import { useWorkspaceDrawer } from "../../../frame/workspace/workspaceDrawer"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import { AdaptiveWorkspaceLayout } from "../AdaptiveWorkspaceLayout"
import { WorkspaceDrawer } from "../WorkspaceDrawer"
import { WorkspaceDrawerContent } from "../WorkspaceDrawerContent"
import { SAMPLE_THREADS, SampleFilesPage, SamplePage } from "./SamplePages"

type Thread = (typeof SAMPLE_THREADS)[number]

function SampleThreads({
  onSelect,
  selectedId
}: {
  readonly selectedId: string | undefined
  readonly onSelect: (thread: Thread) => void
}) {
  return (
    <ScrollView contentContainerClassName="gap-1 px-3 pb-24 pt-2">
      {SAMPLE_THREADS.map((thread) => (
        <Pressable
          key={thread.id}
          accessibilityRole="button"
          accessibilityState={{ selected: thread.id === selectedId }}
          onPress={() => onSelect(thread)}
          className={joinClasses(
            "min-h-11 justify-center rounded-xl px-3 active:bg-subtle",
            thread.id === selectedId && "bg-subtle-strong"
          )}
        >
          <AppText numberOfLines={1} className="text-base">
            {thread.title}
          </AppText>
        </Pressable>
      ))}
    </ScrollView>
  )
}

const topOf = ({ index, routes }: NavigationState) => {
  const { name, params } = routes[index]!
  return { name, threadId: (params as { readonly threadId?: string } | undefined)?.threadId }
}

interface LayoutProps {
  readonly state: NavigationState
  readonly children: ReactNode
}

function DrawerThreads({ selectedId }: { readonly selectedId: string | undefined }) {
  const navigation = useNavigation()
  const { close } = useWorkspaceDrawer()
  return (
    <SampleThreads
      selectedId={selectedId}
      onSelect={({ environmentId, id }) => {
        close()
        navigation.navigate("Thread", { environmentId, threadId: id })
      }}
    />
  )
}

function DrawerLayout({ children, state }: LayoutProps) {
  const { name, threadId } = topOf(state)
  return (
    <WorkspaceDrawer
      panel={
        <WorkspaceDrawerContent routeName={name}>
          <DrawerThreads selectedId={threadId} />
        </WorkspaceDrawerContent>
      }
    >
      {children}
    </WorkspaceDrawer>
  )
}

function SplitLayout({ children, state }: LayoutProps) {
  const layout = deriveLayout(useWindowDimensions())
  const { name, threadId } = topOf(state)
  const path = `/threads/office/${threadId}${name === "ThreadFiles" ? "/files" : ""}`
  return (
    <AdaptiveWorkspaceLayout
      layout={layout}
      pathname={threadId === undefined ? "/" : path}
      renderSidebar={({ onSelectThread }) => (
        <SampleThreads selectedId={threadId} onSelect={(thread) => onSelectThread(thread as never)} />
      )}
    >
      {children}
    </AdaptiveWorkspaceLayout>
  )
}

const sampleOf = (layout: (props: LayoutProps) => ReactNode) =>
  createStaticNavigation(
    createNativeStackNavigator({
      layout: layout as never,
      screenOptions: { headerShown: false },
      screens: {
        Home: SamplePage,
        QuickChats: SamplePage,
        Computer: SamplePage,
        Thread: SamplePage,
        ThreadFiles: SampleFilesPage,
        SettingsSheet: SamplePage
      }
    })
  )

const SAMPLES = { drawer: sampleOf(DrawerLayout), split: sampleOf(SplitLayout) }

/** A small app of its own around the drawer, or with its panes side by side. */
export default function SampleWorkspace({ kind }: { readonly kind: keyof typeof SAMPLES }) {
  const Navigation = SAMPLES[kind]
  return <Navigation documentTitle={{ enabled: false }} />
}
