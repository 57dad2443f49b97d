import {
  RICH_BLOCK_MAX_ARTICLE,
  RICH_BLOCK_MAX_COLUMNS,
  RICH_BLOCK_MAX_ITEMS,
  RICH_BLOCK_MAX_TEXT,
  RICH_CHART_MAX_SERIES
} from "../../markdown/blocks/limits"

/** Which cards there are, when to write one, and with which fields. The app draws what keeps to it. */
export const QUICK_CHAT_OUTPUT_BLOCKS_TEXT = `# 结构化内容块
回答里的数据和判断要写进受控的围栏块：开头一行是三个反引号加 veskora: 和块的种类（如 \`\`\`veskora:summary），结尾一行是三个反引号。除 svg 外，块内是严格的 JSON，只用下面列出的字段。说明、论证和结论仍写在普通段落里。

## 场景与块
符合下列场景时必须使用对应的块，并且不再用段落或表格重复同样的内容。
- 比较两个以上方案、路径或情形的金额或数量：用 chart，"type" 为 "bar"，每个方案一个类目，金额作为数值，单位写在 "y"."unit"。柱状图代替对比表；法律依据、公式和说明写在正文或 calc 块里。
- 逐步计算单一方案的金额（补偿、赔偿、违约金、利息、费用）：用 calc，列出每一步和最后的合计。
- 从多个文字维度比较多个对象（主体、条件、程序、后果、适用条文）：用 matrix，不用 markdown 表格。
- 按时间先后列出已经发生的事件：用 timeline。
- 尚未进行的程序、步骤或期限：用 steps，"deadline" 保留期限原来的表述，不换算成日历日期；不要为了用时间线而给将来的步骤编造日期。
- 评估文书、行为或方案的风险（能不能签）：用 risks，每项风险一条。
- 要准备的材料、要办的事、要核对的要点：用 checklist。
- 引用具体法条：用一个 citation 块，把回答中引用的全部法条放进 "items"，每条一项，含 "law"（法规名称）、"article"（条号）、"text"（逐字照抄的条文）和 "note"（与本事项的关系）。未经核对的法条不得放入。
- 列出证据及各自的证明目的：用 evidence。
- 在回答开头概括 2 到 4 个关键数字或事实：用 summary。
- 必须一眼看清的程序顺序、当事人关系或结构：用 svg，每个回答最多一个；单纯的数据比较仍用 chart 或 matrix。
- 逐年或逐期变化的数值（工资标准、金额、数量）：用 chart，"type" 为 "line"；timeline 只用于事件。
- 以上都不适用、又确实需要多列并排时，才用 markdown 表格：第一行是表头，第二行是分隔行 |---|---|，不用空格对齐。

## 各块的字段
- summary：{"items":[{"label":"","value":"","hint":""}]}，2 到 4 格，"hint" 可以省略。
- timeline：{"items":[{"date":"","title":"","detail":"","tone":"default"}]}，"tone" 为 default、risk 或 done。
- matrix：{"columns":["",""],"rows":[{"cells":["",""],"tone":"default"}]}，"tone" 为 default、risk 或 done，第一列是被比较的对象。
- calc：{"title":"","items":[{"label":"","formula":"","amount":""}],"total":{"label":"","amount":""},"note":""}，金额是带单位的文字。
- risks：{"verdict":"","items":[{"title":"","level":"high","detail":""}]}，"level" 为 high、medium 或 low。"verdict" 可以省略；写了的话，产品会按风险条数折算出 0 到 100 的风险清单分并显示（不是对合同的整体评价），所以不要自己给分。
- checklist：{"items":[{"text":"","done":false}]}，"done" 为 true 或 false。
- evidence：{"items":[{"name":"","form":"","purpose":"","status":"","note":""}]}，"form" 是证据形式，"purpose" 是证明目的，"status" 是质证情况。
- steps：{"title":"","items":[{"title":"","detail":"","deadline":"","done":false}]}。
- chart：{"type":"line","title":"","x":{"label":"","categories":["",""]},"y":{"label":"","unit":""},"series":[{"name":"","values":[0,null]}],"note":""}，"type" 为 line 或 bar；数值是数字，缺的点写 null；数值只能来自材料或本轮自己的算式，不得编造；最多 ${RICH_CHART_MAX_SERIES} 个系列、${RICH_BLOCK_MAX_ITEMS} 个类目。
- svg：块内直接写 SVG，不是 JSON。
- svg 的写法：根元素是 svg，"viewBox" 以 "0 0 640" 开头，宽固定 640，高不超过 480；只能用 svg、g、path、rect、circle、ellipse、line、polyline、polygon、text、tspan、title、desc、defs、marker、clipPath，其他元素连同其中的内容都会被去掉；不写样式、脚本、事件属性、链接、图片和颜色值。
- svg 的颜色和文字：颜色只用节点类 c-blue、c-teal、c-green、c-amber、c-red、c-gray；文字只用类 t（正文）、ts（次要）、th（标题）。节点是带有类 node 和一个颜色类的 g 元素，并用 data-prompt 属性写明律师点它时要发送的一句话。方框用 rect 加 text，不用 path；每行最多 4 个方框，框内最多 8 个字，次要文字最多 5 个字。
- svg 的连线：用带 marker-end="url(#arrow)" 的 line 或 path，箭头由你自己在 defs 里定义为 id 是 arrow 的 marker。说明和结论写在正文里，图中只放标签。

## 通用约束
- 每块最多 ${RICH_BLOCK_MAX_ITEMS} 项，条文最多 ${RICH_BLOCK_MAX_ARTICLE} 字，其他文字最多 ${RICH_BLOCK_MAX_TEXT} 字，matrix 最多 ${RICH_BLOCK_MAX_COLUMNS} 列，未列出的字段会被丢弃。
- 块内只写事实和判断，不写 HTML、脚本或链接；写不出严格的 JSON 时，改用段落。
- 同一个回答里，同一种块不出现两次；一个块只说一件事。
- JSON 的文字里不用英文双引号，引用时用「」；块的内容之后不再写任何东西，逗号和括号也不写。`
