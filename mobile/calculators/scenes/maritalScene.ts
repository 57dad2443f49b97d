import { calculateScene } from "../calculateScene"
import { formatCnyBalance, formatCnyCents, parseCnyToCents } from "../cents"
import {
  type AllocatedItem,
  type Allocation,
  calculateMaritalProperty,
  type PersonalItem
} from "../rules/maritalProperty"
import type {
  CalculationOutcome,
  CalculatorSceneDefinition,
  FieldOption,
  FormSectionSpec,
  SceneList
} from "../scene"
import { nonNegativeNumber } from "../sceneInput"
import { sceneList } from "../sceneList"

type SharedRow = {
  readonly id: number
  readonly name: string
  readonly amount: string
  readonly allocation: Allocation
}

type PersonalRow = {
  readonly id: number
  readonly name: string
  readonly amount: string
  readonly owner: PersonalItem["owner"]
}

export type MaritalForm = {
  readonly maritalPercentage: string
  readonly maritalAssets: ReadonlyArray<SharedRow>
  readonly maritalDebts: ReadonlyArray<SharedRow>
  readonly personalProperty: ReadonlyArray<PersonalRow>
}

const BLANK_SHARED_ROW = { name: "", amount: "", allocation: "split" } as const
const BLANK_PERSONAL_ROW = { name: "", amount: "", owner: "partyA" } as const

export const DEFAULT_MARITAL_FORM: MaritalForm = {
  maritalPercentage: "50",
  maritalAssets: [{ id: 1, ...BLANK_SHARED_ROW }],
  maritalDebts: [],
  personalProperty: []
}

const PROPERTY_ALLOCATION_OPTIONS: ReadonlyArray<FieldOption> = [
  { value: "split", label: "按比例分割" },
  { value: "partyA", label: "全部归甲方" },
  { value: "partyB", label: "全部归乙方" }
]

const DEBT_ALLOCATION_OPTIONS: ReadonlyArray<FieldOption> = [
  { value: "split", label: "按比例分担" },
  { value: "partyA", label: "甲方承担" },
  { value: "partyB", label: "乙方承担" }
]

const PERSONAL_OWNER_OPTIONS: ReadonlyArray<FieldOption> = [
  { value: "partyA", label: "甲方" },
  { value: "partyB", label: "乙方" }
]

const SECTIONS: ReadonlyArray<FormSectionSpec> = [
  {
    title: "分割比例",
    fields: [{ key: "maritalPercentage", label: "甲方分得比例", kind: "integer", unit: "%" }]
  },
  {
    title: "共同财产",
    fields: [{ key: "maritalAssets", label: "共同财产", kind: "list", list: "maritalAssets" }]
  },
  {
    title: "共同债务（可不填）",
    fields: [{ key: "maritalDebts", label: "共同债务", kind: "list", list: "maritalDebts" }]
  },
  {
    title: "个人财产（仅列示，可不填）",
    fields: [{ key: "personalProperty", label: "个人财产", kind: "list", list: "personalProperty" }]
  }
]

const LISTS: ReadonlyArray<SceneList<MaritalForm>> = [
  sceneList(
    {
      key: "maritalAssets",
      itemLabel: "资产",
      addLabel: "添加一项共同财产",
      fields: [
        { key: "name", label: "名称", kind: "text" },
        { key: "amount", label: "金额", kind: "money" },
        { key: "allocation", label: "归属", kind: "select", options: PROPERTY_ALLOCATION_OPTIONS }
      ]
    },
    BLANK_SHARED_ROW
  ),
  sceneList(
    {
      key: "maritalDebts",
      itemLabel: "债务",
      addLabel: "添加一项共同债务",
      fields: [
        { key: "name", label: "名称", kind: "text" },
        { key: "amount", label: "金额", kind: "money" },
        { key: "allocation", label: "承担", kind: "select", options: DEBT_ALLOCATION_OPTIONS }
      ]
    },
    BLANK_SHARED_ROW
  ),
  sceneList(
    {
      key: "personalProperty",
      itemLabel: "个人财产",
      addLabel: "添加一项个人财产",
      fields: [
        { key: "name", label: "名称", kind: "text" },
        { key: "amount", label: "金额", kind: "money" },
        { key: "owner", label: "归属", kind: "select", options: PERSONAL_OWNER_OPTIONS }
      ]
    },
    BLANK_PERSONAL_ROW
  )
]

const withCents = <Row extends { readonly amount: string }>(row: Row) => ({
  ...row,
  cents: parseCnyToCents(row.amount)
})

const balance = (assetCents: number, debtCents: number, netCents: number): string =>
  `共同财产 ${formatCnyCents(assetCents)} - 共同债务 ${formatCnyCents(debtCents)} = ${formatCnyBalance(netCents)}`

const calculate = (form: MaritalForm): CalculationOutcome =>
  calculateScene(() => {
    const division = calculateMaritalProperty({
      personalProperty: form.personalProperty.map(withCents),
      assets: form.maritalAssets.map(withCents),
      debts: form.maritalDebts.map(withCents),
      partyAPercentage: nonNegativeNumber(form.maritalPercentage, "甲方分割比例", "%", true)
    })
    const { partyAPercentage, partyBPercentage } = division
    const how = ({ allocation }: AllocatedItem): string =>
      allocation === "split"
        ? `${partyAPercentage}/${partyBPercentage} 分割`
        : allocation === "partyA"
          ? "归甲方"
          : "归乙方"
    return {
      primary: `甲方净额 ${formatCnyBalance(division.partyANetCents)}；乙方净额 ${formatCnyBalance(division.partyBNetCents)}`,
      summary: `共同财产${division.assets.length}项/债务${division.debts.length}项/${partyAPercentage}对${partyBPercentage}分割`,
      steps: [
        ...division.assets.map(
          (item) =>
            `共同财产「${item.name}」${how(item)}：甲方 ${formatCnyCents(item.partyACents)}，乙方 ${formatCnyCents(item.partyBCents)}`
        ),
        ...division.debts.map(
          (item) =>
            `共同债务「${item.name}」${how(item)}：甲方承担 ${formatCnyCents(item.partyACents)}，乙方承担 ${formatCnyCents(item.partyBCents)}`
        ),
        ...division.personalProperty.map(
          (item) =>
            `个人财产「${item.name}」${item.owner === "partyA" ? "归甲方" : "归乙方"}，仅列示、不参与分割：${formatCnyCents(item.cents)}`
        ),
        `甲方：${balance(division.partyAAssetCents, division.partyADebtCents, division.partyANetCents)}`,
        `乙方：${balance(division.partyBAssetCents, division.partyBDebtCents, division.partyBNetCents)}`,
        division.disclaimer
      ],
      legalBasis: division.legalBasis,
      parameterVersion: division.dataVersion
    }
  })

export const maritalScene: CalculatorSceneDefinition<MaritalForm> = {
  defaultForm: DEFAULT_MARITAL_FORM,
  formSections: () => SECTIONS,
  visibleFields: () => ["maritalPercentage", "maritalAssets", "maritalDebts", "personalProperty"],
  fieldHints: () => ({
    maritalPercentage: { text: "仅作算术测算，不自动判断婚前/婚后、个人/共同财产性质。", tone: "info" }
  }),
  calculate,
  resultLabel: () => "分割结果",
  lists: LISTS
}
