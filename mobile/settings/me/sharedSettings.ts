import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ServerSettings } from "@quarnix/contracts/settings/serverSettings"
import {
  type ComparedComputer,
  filterSharedServerPatch,
  findSharedSettingsMismatches,
  pickSharedServerSettings,
  type SharedServerPatch,
  supportsSharedSettingsSync
} from "@quarnix/shared/settings/sharedServerSettings"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { UNCONFIRMED } from "../../connection/away"
import { environmentPresentations, fullComputerNamesAtom } from "../../connection/computers/environments"
import { serverEnvironment } from "../../connection/environmentServers"
import { commandFailure } from "../../connection/succeededOrAlert"
import { onceAtATime } from "../../connection/underWay"
import { showAlert } from "../../platform/screen/alerts"

// All computers should have the same settings for conversations. The phone shows those of the first computer that has any: the
// speaker.

interface Speaker extends ComparedComputer {
  readonly settings: ServerSettings
}

const computersAtom = Atom.make((get): ReadonlyArray<ComparedComputer> =>
  Array.from(get(environmentPresentations.presentationsAtom), ([environmentId, computer]) => ({
    environmentId,
    label: get(fullComputerNamesAtom).get(environmentId) ?? "电脑",
    syncEligible: supportsSharedSettingsSync(computer),
    settings: computer.serverConfig?.settings ?? null,
    capabilities: computer.serverConfig?.environment.capabilities
  }))
).pipe(Atom.withLabel("mobile:shared-settings:computers"))

const isSpeaker = (computer: ComparedComputer): computer is Speaker =>
  computer.syncEligible && computer.settings !== null

const speakerAtom = Atom.make((get) => get(computersAtom).find(isSpeaker) ?? null).pipe(
  Atom.withLabel("mobile:shared-settings:speaker")
)

/** The computers whose settings differ from the first one's. */
export const settingsMismatchesAtom = Atom.make((get) => {
  const speaker = get(speakerAtom)
  return findSharedSettingsMismatches({
    primaryEnvironmentId: speaker?.environmentId ?? null,
    primarySettings: speaker?.settings ?? null,
    primaryCapabilities: speaker?.capabilities,
    environments: get(computersAtom)
  })
}).pipe(Atom.withLabel("mobile:shared-settings:mismatches"))

/** What was just chosen, until the computer tells its settings anew. */
interface Choice {
  readonly patch: Pick<SharedServerPatch, "sidebarAutoSettleAfterDays" | "sidebarAutoSettleOnMerge">
  /** The computer's settings as the phone knew them when the computer accepted the choice. Null until it has. */
  readonly takenOver: ServerSettings | null
}

const choiceAtom = Atom.make<Choice | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:shared-settings:choice")
)

/** The settings as the page shows them, with the latest choice. Null while no computer that has them is connected. */
export const sharedSettingsAtom = Atom.make((get): ServerSettings | null => {
  const settings = get(speakerAtom)?.settings ?? null
  const choice = get(choiceAtom)
  if (settings === null || choice === null) return settings
  const isToldAnew = choice.takenOver !== null && choice.takenOver !== settings
  return isToldAnew ? settings : { ...settings, ...choice.patch }
}).pipe(Atom.withLabel("mobile:shared-settings"))

interface Change {
  readonly computer: Pick<ComparedComputer, "environmentId" | "label">
  readonly patch: SharedServerPatch
}

/** Sends each computer its own change, and tells the user which of them refused. Gives those. */
const send = async (changes: ReadonlyArray<Change>): Promise<ReadonlySet<EnvironmentId>> => {
  const refusals = await Promise.all(
    changes.map(async ({ computer, patch }) => {
      const { environmentId } = computer
      const result = await runAtomCommand(
        appAtomRegistry,
        serverEnvironment.updateSettings,
        { environmentId, input: { patch } },
        { label: "server settings update" }
      )
      return AsyncResult.isFailure(result) ? [{ computer, result }] : []
    })
  )
  const refused = refusals.flat()
  const toTell = refused.flatMap(({ computer, result }) => {
    const texts = { title: "未能更改设置", otherwise: "电脑没有接受这次修改。" }
    const failure = commandFailure(result, texts)
    return failure === null ? [] : [{ computer, failure }]
  })
  const [first] = toTell
  if (first !== undefined) {
    const names = toTell.map(({ computer }) => computer.label).join("、")
    const { detail, title } = first.failure
    showAlert(title, `${names}${first.failure === UNCONFIRMED ? "" : "仍是原来的设置"}：${detail}`)
  }
  return new Set(refused.map(({ computer }) => computer.environmentId))
}

/** Changes a setting on all computers that have it. It shows at once, and goes back if the first one refuses. */
export const changeSharedSettings = async (patch: Choice["patch"]): Promise<void> => {
  const choice: Choice = { patch, takenOver: null }
  const speaker = appAtomRegistry.get(speakerAtom)
  if (speaker === null) return
  appAtomRegistry.set(choiceAtom, choice)
  const computers = appAtomRegistry.get(computersAtom).filter(isSpeaker)
  const refused = await send(computers.map((computer) => ({ computer, patch })))
  // The user has chosen something else meanwhile.
  if (appAtomRegistry.get(choiceAtom) !== choice) return
  const takenOver = appAtomRegistry.get(speakerAtom)?.settings ?? null
  appAtomRegistry.set(
    choiceAtom,
    refused.has(speaker.environmentId) || takenOver === null ? null : { patch, takenOver }
  )
}

const applyToAll = async () => {
  // What the computers say by now counts, not what they said when the question was asked.
  const speaker = appAtomRegistry.get(speakerAtom)
  if (speaker === null) return
  const shared = pickSharedServerSettings(speaker.settings, speaker.capabilities)
  const differing = new Set(
    appAtomRegistry.get(settingsMismatchesAtom).map(({ environmentId }) => environmentId)
  )
  const computers = appAtomRegistry.get(computersAtom).filter(isSpeaker)
  await send(
    computers
      .filter(({ environmentId }) => differing.has(environmentId))
      .map((computer) => ({
        computer,
        patch: filterSharedServerPatch(shared, computer.capabilities, computer.settings, speaker.settings)
      }))
  )
}

/** Asks first: this replaces texts on the other computers that the phone never shows. */
export const askToApplyToAll = (): void => {
  const speaker = appAtomRegistry.get(speakerAtom)
  const names = appAtomRegistry.get(settingsMismatchesAtom).map(({ label }) => label)
  if (speaker === null || names.length === 0) return
  showAlert(
    "应用到全部电脑？",
    `${names.join("、")}的会话设置会改为与${speaker.label}一致，原有的写作说明和生成文字所用的模型也会被替换。`,
    [
      { text: "取消", style: "cancel" },
      {
        text: "应用到全部",
        style: "destructive",
        onPress: () => void onceAtATime("apply settings to all", applyToAll)
      }
    ]
  )
}
