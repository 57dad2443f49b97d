import { splitAbsolutePath } from "@quarnix/client-runtime/state/projects/projectPaths"
import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"

// Several cases may be called "离婚纠纷". Only its place tells the lawyer which one she sees: the computer or, if that is the
// same, the folder.

interface InFolder {
  readonly environmentId: string
  readonly title: string
  /** The folder of the case on its computer. */
  readonly folder: string
}

interface Placed extends InFolder {
  readonly environmentLabel: string
}

/** The parts of a name such as "罗以宁 · 离婚纠纷", for a case that shares its title with another one. */
export interface NameParts {
  /** The name that the case has by itself. */
  readonly title: string
  /** What tells the case from others of its name: its computer, its folder, or both. */
  readonly place: string
  /** The folder alone, where its computer has several of that name. */
  readonly folder: string | undefined
}

/**
 * A case as the app knows it. Its `title` says which one it is, also beside others of that name, so it can be shown, said and
 * searched as it is.
 */
export interface NamedProject extends ScopedProject {
  readonly parts?: NameParts
}

type Named = Pick<NamedProject, "parts" | "title">

/** Adds the place to the title that a computer gives for a case, if another case has the same title. */
export type NameCase = <Title extends string | null | undefined>(
  projectId: string | null | undefined,
  title: Title
) => Title | string

/** Equal for titles that people take for the same, such as "借款 (二审)" and "借款（二审）". */
export const plainTitle = ({ title }: Pick<InFolder, "title">): string =>
  title.replace(/[\s()（）]+/g, "").toLowerCase()

/** The place comes first, because of a long line the end is cut. Without one, the case goes by its name. */
export const withPlace = (place: string | null | undefined, title: string): string =>
  place ? `${place} · ${title}` : title

/** The title without the place, for rows that show the place in a line of its own. */
export const ownTitle = ({ parts, title }: Named): string => parts?.title ?? title

/** The title with the folder only, for screens that name the computer anyway. */
export const titleBesideComputer = ({ parts, title }: Named): string =>
  parts === undefined ? title : withPlace(parts.folder, parts.title)

/** Whether the title names the computer, because another computer has a case of the same name. */
export const namesItsComputer = ({ parts }: Named): boolean =>
  parts !== undefined && parts.place !== parts.folder

interface Step {
  readonly name: string
  /** The path from the case's folder up to this one. */
  readonly way: string
}

/** The case's folder and all folders around it, from the inside out. */
const stepsOf = ({ folder }: InFolder): ReadonlyArray<Step> => {
  const path = splitAbsolutePath(folder)
  const names = path === null ? [folder] : [...path.segments.toReversed(), path.root]
  let way = ""
  return names.map((name) => ({ name, way: (way += `${name}\0`) }))
}

/**
 * Tells cases of one name apart on the same computer, by the innermost folder that differs: "张三" and "李四" for
 * "张三/离婚纠纷" and "李四/离婚纠纷".
 */
export const foldersToName = <Case extends InFolder>(
  cases: ReadonlyArray<Case>
): ReadonlyMap<Case, string> => {
  const folders = new Map<Case, string>()
  const groups = Map.groupBy(cases, (each) => `${each.environmentId}:${plainTitle(each)}`)
  for (const alike of groups.values()) {
    if (alike.length === 1) continue
    const taken = new Map<string, number>()
    const steps = alike.map(stepsOf)
    for (const { way } of steps.flat()) taken.set(way, (taken.get(way) ?? 0) + 1)
    alike.forEach((own, place) => {
      const step = steps[place]!.find(({ way }) => taken.get(way) === 1)
      // A folder with the name of its case would say nothing new. The folders of the other cases have other names.
      if (step !== undefined && plainTitle({ title: step.name }) !== plainTitle(own)) {
        folders.set(own, step.name)
      }
    })
  }
  return folders
}

/** For each case of which there is another of the same name on any computer, its name in parts. */
export const namesInParts = <Case extends Placed>(
  cases: ReadonlyArray<Case>
): ReadonlyMap<Case, NameParts> => {
  const groups = [...Map.groupBy(cases, plainTitle).values()].filter((alike) => alike.length > 1)
  return new Map(
    groups.flatMap((alike) => {
      const folders = foldersToName(alike)
      const isOnSeveral = alike.some(({ environmentId }) => environmentId !== alike[0]!.environmentId)
      return alike.flatMap((each) => {
        const folder = folders.get(each)
        const place = [isOnSeveral && each.environmentLabel, folder].filter(Boolean).join(" · ")
        return place === "" ? [] : [[each, { title: each.title, place, folder }] as const]
      })
    })
  )
}
