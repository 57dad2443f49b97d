import type { NavigatorScreenParams } from "@react-navigation/native"
import { calculators } from "../calculators/feature"
import { capture } from "../capture/feature"
import { caseFiles } from "../case-files/feature"
import { cases } from "../cases/feature"
import { handDownCleaners } from "../connection/runtime/ownedDataCleanup"
import { kept } from "../kept/feature"
import { mailbox } from "../mailbox/feature"
import { models } from "../models/feature"
import { newTask } from "../new-task/feature"
import { outbox } from "../outbox/feature"
import { pairing } from "../pairing/feature"
import { quickChat } from "../quick-chat/feature"
import { settings } from "../settings/feature"
import { steward } from "../steward/feature"
import type { Feature } from "../theme/navigation/feature"
import { threadList } from "../thread-list/feature"
import { thread } from "../thread/feature"
import { contractReview } from "../tools/contract-review/feature"
import { tools } from "../tools/feature"
import { images } from "../tools/images/feature"
import { updates } from "../updates/feature"
import { workbench } from "../workbench/feature"
import { shell } from "./feature"

/** All features of the app, a line each. */
const ALL = {
  shell,
  calculators,
  capture,
  caseFiles,
  cases,
  contractReview,
  images,
  kept,
  mailbox,
  models,
  newTask,
  outbox,
  pairing,
  quickChat,
  settings,
  steward,
  thread,
  threadList,
  tools,
  updates,
  workbench
}

export const FEATURES: ReadonlyArray<Feature> = Object.values(ALL)

handDownCleaners(FEATURES.flatMap(({ cleaners = [] }) => cleaners))

type Given<All, Stack extends "root" | "settings" | "newTask"> =
  All extends Feature<infer Root, infer Settings, infer NewTask>
    ? { root: Root; settings: Settings; newTask: NewTask }[Stack]
    : never

type AllOf<Union> = (Union extends unknown ? (each: Union) => void : never) extends (all: infer All) => void
  ? All
  : never

type AppFeature = (typeof ALL)[keyof typeof ALL]

type SettingsParamList = AllOf<Given<AppFeature, "settings">>

type AppRootParamList = AllOf<Given<AppFeature, "root">> & {
  SettingsSheet:
    | NavigatorScreenParams<{ SettingsContent: NavigatorScreenParams<SettingsParamList> }>
    | undefined
  NewTaskSheet: NavigatorScreenParams<AllOf<Given<AppFeature, "newTask">>> | undefined
}

declare global {
  // The library's own way to tell every screen which routes there are: one that is misspelt does not compile.
  namespace ReactNavigation {
    interface RootParamList extends AppRootParamList {}
  }
}
