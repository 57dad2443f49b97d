import { appendFileSync } from "node:fs"
import { env } from "node:process"

/** A row of the table that ends `npm run bench`. */
export interface Limit {
  readonly what: string
  readonly measured: number
  readonly most: number
  /** The unit of `measured` and `most`. "×" is how many times the floor it takes. */
  readonly unit: "×" | "ms" | "rows" | "KB" | "MB"
  /** The least it could take, measured in the same run, so that a slow machine is not mistaken for slow code. */
  readonly floor?: string
}

export const isExceeded = ({ measured, most }: Limit): boolean => !(measured <= most)

const figure = (value: number, unit: Limit["unit"]) =>
  `${value.toFixed(unit === "×" ? 2 : value < 10 && !Number.isInteger(value) ? 1 : 0)} ${unit}`

/** One line for each limit; the columns are as wide as they have to be. */
export const limitsTable = (limits: ReadonlyArray<Limit>): string => {
  const rows = limits.map((limit) => [
    isExceeded(limit) ? "TOO MUCH" : "ok",
    limit.what,
    figure(limit.measured, limit.unit),
    `at most ${figure(limit.most, limit.unit)}`,
    limit.floor === undefined ? "" : `floor: ${limit.floor}`
  ])
  const widths = rows[0]?.map((_, column) => Math.max(...rows.map((row) => row[column]!.length))) ?? []
  return rows
    .map((row) =>
      row
        .map((cell, column) => cell.padEnd(widths[column]!))
        .join("  ")
        .trimEnd()
    )
    .join("\n")
}

const keep = (line: Limit | string): void => {
  if (env.LIMITS_FILE !== undefined) appendFileSync(env.LIMITS_FILE, `${JSON.stringify(line)}\n`)
}

/** Says what was measured. The benchmark goes on, and ends badly if it was too much. */
export const holdLimit = (limit: Limit): void => {
  console.log(limitsTable([limit]))
  if (isExceeded(limit)) process.exitCode = 1
  keep(limit)
}

/** Says what could not be measured on this machine, and why; also below the table. */
export const leaveOut = (why: string): void => {
  console.log(why)
  keep(why)
}
