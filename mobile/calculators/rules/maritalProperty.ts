import { isCents } from "../cents"
import { CalculatorInputError } from "../sceneInput"
import { divideHalfUp, sumCents, toCents } from "./rounding"

export type Allocation = "split" | "partyA" | "partyB"

/** A joint asset or a joint debt. */
interface MaritalItem {
  readonly name: string
  readonly cents: number
  readonly allocation: Allocation
}

export interface PersonalItem {
  readonly name: string
  readonly cents: number
  readonly owner: "partyA" | "partyB"
}

interface MaritalPropertyInput {
  readonly assets: ReadonlyArray<MaritalItem>
  readonly debts: ReadonlyArray<MaritalItem>
  readonly personalProperty?: ReadonlyArray<PersonalItem>
  readonly partyAPercentage: number
}

export interface AllocatedItem extends MaritalItem {
  readonly partyACents: number
  readonly partyBCents: number
}

interface MaritalPropertyDivision {
  readonly partyAPercentage: number
  readonly partyBPercentage: number
  readonly assets: ReadonlyArray<AllocatedItem>
  readonly debts: ReadonlyArray<AllocatedItem>
  readonly personalProperty: ReadonlyArray<PersonalItem>
  readonly partyAAssetCents: number
  readonly partyBAssetCents: number
  readonly partyADebtCents: number
  readonly partyBDebtCents: number
  /** Below zero when a party takes over more debts than assets. */
  readonly partyANetCents: number
  readonly partyBNetCents: number
  readonly legalBasis: ReadonlyArray<string>
  readonly dataVersion: string
  readonly disclaimer: string
}

const validateCents = (cents: number, name: string): void => {
  if (!isCents(cents)) throw new CalculatorInputError(`${name}金额必须是非负整数分`)
}

/** Party A's share is rounded and party B takes the rest, so that no cent is lost or counted twice. */
const partyAShare = ({ name, cents, allocation }: MaritalItem, partyAPercentage: number): number => {
  switch (allocation) {
    case "partyA":
      return cents
    case "partyB":
      return 0
    case "split":
      return toCents(divideHalfUp(BigInt(cents) * BigInt(partyAPercentage), 100n))
    default:
      throw new CalculatorInputError(`${name}归属倾向无效`)
  }
}

export const allocate = (item: MaritalItem, partyAPercentage: number): AllocatedItem => {
  if (item.name.trim() === "") throw new CalculatorInputError("清单项目名称不能为空")
  validateCents(item.cents, item.name)
  const partyACents = partyAShare(item, partyAPercentage)
  return { ...item, partyACents, partyBCents: item.cents - partyACents }
}

const checkPersonalItem = ({ name, cents, owner }: PersonalItem): void => {
  if (name.trim() === "") throw new CalculatorInputError("个人财产名称不能为空")
  validateCents(cents, name)
  if (owner !== "partyA" && owner !== "partyB") throw new CalculatorInputError(`${name}归属无效`)
}

/** Divides what the user has listed. Whether a thing is joint or personal is for the user to say. */
export const calculateMaritalProperty = (input: MaritalPropertyInput): MaritalPropertyDivision => {
  const { partyAPercentage, personalProperty = [] } = input
  if (!Number.isInteger(partyAPercentage) || partyAPercentage < 0 || partyAPercentage > 100) {
    throw new CalculatorInputError("分割比例必须是 0 至 100 的整数")
  }
  const assets = input.assets.map((item) => allocate(item, partyAPercentage))
  const debts = input.debts.map((item) => allocate(item, partyAPercentage))
  personalProperty.forEach(checkPersonalItem)

  const partyAAssetCents = sumCents(assets.map((item) => item.partyACents))
  const partyBAssetCents = sumCents(assets.map((item) => item.partyBCents))
  const partyADebtCents = sumCents(debts.map((item) => item.partyACents))
  const partyBDebtCents = sumCents(debts.map((item) => item.partyBCents))
  return {
    partyAPercentage,
    partyBPercentage: 100 - partyAPercentage,
    assets,
    debts,
    personalProperty,
    partyAAssetCents,
    partyBAssetCents,
    partyADebtCents,
    partyBDebtCents,
    partyANetCents: partyAAssetCents - partyADebtCents,
    partyBNetCents: partyBAssetCents - partyBDebtCents,
    legalBasis: [
      "《中华人民共和国民法典》第一千零六十二条、第一千零六十三条、第一千零八十七条、第一千零八十九条"
    ],
    dataVersion: "纯算术测算规则 · 版本 2026-08-30；全部清单和比例由用户填写",
    disclaimer: "结果仅为按输入比例的算术测算，实际分割以协议或裁判为准；本工具不自动判断财产性质。"
  }
}
