import { expect, it } from "vitest"
import type { CalculatorForm, CalculatorSceneId } from "../scene"
import { calculateFor, defaultForm } from "../sceneRegistry"

// The articles that each scene has to cite, by what they are about: severance, double wages, disability levels, debts.
it.each<[CalculatorSceneId, CalculatorForm, ReadonlyArray<string>]>([
  [
    "labor",
    { employmentDate: "2020-01-01", terminationDate: "2026-01-01", monthlyWage: "1" },
    [
      "《劳动合同法》第 40、46、47、48、82、87 条",
      "《劳动法》第 44、50 条",
      "《企业职工带薪年休假实施办法》第 10、11 条"
    ]
  ],
  [
    "workInjury",
    { injuryWage: "1" },
    ["三十三", "三十五", "三十六", "三十七", "六十四"].map((article) => `《工伤保险条例》第${article}条`)
  ],
  [
    "traffic",
    { trafficAge: "1", trafficDisabilityCoefficient: "1" },
    [
      "《中华人民共和国民法典》第一千一百七十九条、第一千一百八十条",
      "《最高人民法院关于审理人身损害赔偿案件适用法律若干问题的解释》相关规定"
    ]
  ],
  [
    "marital",
    { maritalAssets: [] },
    ["《中华人民共和国民法典》第一千零六十二条、第一千零六十三条、第一千零八十七条、第一千零八十九条"]
  ],
  [
    "interest",
    { interestBase: "1", interestStart: "2026-01-01", interestEnd: "2026-01-01" },
    [
      "利率按当事人约定或所选 LPR 计算；民间借贷司法保护上限参见《最高人民法院关于审理民间借贷案件适用法律若干问题的规定》第二十五条"
    ]
  ]
])("%s cites the articles that it applies", (scene, filledIn, legalBasis) => {
  expect(calculateFor(scene, { ...defaultForm(scene), ...filledIn })).toMatchObject({
    result: { legalBasis }
  })
})
