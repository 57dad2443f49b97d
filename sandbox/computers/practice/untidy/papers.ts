// Papers as offices have them: half filled in, numbered by what they quote, typed on two kinds of keyboard.

export const LOAN_COMPLAINT_DRAFT = `# 民事起诉状（终稿）

案号：(2026)京0105民初12号

原告：苏晓棠，女，身份证号：________。
被告：陆既明，男，身份证号：________，住址：____市____区____路____号。

## 诉讼请求

1. 判令被告返还借款本金500000元；
3. 判令被告按年利率10％支付逾期利息；
7. 诉讼费、保全费由被告负担。

## 事实与理由

甲方:张三 与 乙方：李四 的往来见附件。借款金额：____元（大写：____）。

上列第 3 项利息自 {-200} 起算，以 500000 元为基数，按日 8000/21.75 以外的标准另算。

此致
北京市朝阳区人民法院

具状人：________
________年____月____日`

export const SETTLEMENT_TEMPLATE = `# 和解协议（模板）

This Agreement is made between <Party A> and <Company Name>, dated <date>.

甲方：________（以下简称"甲方"）
乙方：________

第三条 乙方于<日期>前向甲方支付____元。
第七条 甲方收到全部款项后__日内撤回起诉。
第十二条 本协议一式__份，双方各执__份。

3. 保密条款继续有效。
7. 通知送达至下列地址：________
12. 本协议自双方签字之日起生效。

\`\`\`veskora:summary
{"items":[{"label":"甲方","value":"________"},{"label":"付款日","value":"<日期>"},{"label":"本金","value":500000}]}
\`\`\`

<table>
<tr><th rowspan="2">年度</th><th colspan="2">金额（元）</th></tr>
<tr><th>应付</th><th>已付</th></tr>
<tr><td>2024</td><td>5000</td><td>1200</td></tr>
<tr><td>2025</td><td>8000</td><td>0</td></tr>
</table>`

export const VERDICT_EXCERPT = `# 刑事判决书（节录）

(2026)京0105刑初12号

被告人张*、李*、王*犯盗窃罪，处3~5年有期徒刑以下的刑罚。
参见京0105民初***号、京0106民初***号民事判决。

赃款转入尾号6222****1234的账户，联系电话138****5678。

3. 手机一部，予以没收；
7. 现金8000元，发还被害人；
12. 其余物品由扣押机关依法处理。`

export const DIVORCE_COMPLAINT = (plaintiff: string, defendant: string, child: string) => `# 民事起诉状

原告：${plaintiff}
被告：${defendant}

## 诉讼请求

1. 判令原告与被告离婚；
2. 婚生子女${child}由原告抚养，被告每月支付抚养费____元；
3. 依法分割夫妻共同财产。`
