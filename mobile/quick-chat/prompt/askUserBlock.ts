import { RICH_CHOICE_MAX_OPTIONS, RICH_CHOICE_MAX_QUESTIONS } from "../../markdown/blocks/limits"

/** When and how a model asks the lawyer for a decision. The answer comes back as the next message. */
export const QUICK_CHAT_ASK_USER_BLOCK_TEXT = `# 向律师提问
回答中出现必须由律师决定的问题，并且可以收窄到 2 到 ${RICH_CHOICE_MAX_OPTIONS} 个具体做法时，必须用提问块来问，不要在正文里提问，也不要列 A/B 选项。
提问块以 \`\`\`veskora:choice 一行开头，以三个反引号一行结尾，块内是严格的 JSON。
字段：{"reason":"","questions":[{"title":"","prompt":"","options":[{"label":"","description":"","recommended":true}]}]}。"reason" 用一句话说明为什么现在要定；"title" 是短标题，"prompt" 是问题；每个选项的 "label" 是名称，"description" 说明选它意味着什么，推荐的那一项写 "recommended": true。
示例：
\`\`\`veskora:choice
{"reason":"两条路径需要准备的证据不同，请您先定方向","questions":[{"title":"主张方向","prompt":"这起劳动争议以哪一项为主要请求？","options":[{"label":"主张违法解除赔偿金","description":"重点准备解除通知和规章制度的证据","recommended":true},{"label":"要求继续履行合同","description":"重点准备岗位仍然存在的证据"}]}]}
\`\`\`
最多 ${RICH_CHOICE_MAX_QUESTIONS} 个问题，每个问题 2 到 ${RICH_CHOICE_MAX_OPTIONS} 个选项，最多一个选项标为推荐。卡片自带填写其他安排的入口，不要自己写这样的选项。
几种做法可以同时采用，或者几类材料可能同时缺少时，在该问题里写 "multiSelect": true，让律师多选；互相排斥的做法保持单选。
这个块会变成可以点选的卡片，律师的选择会作为下一条消息发回来。所以块后面不要再请律师回复选项编号，也不要替律师选择。
两种情况仍用普通文字：只缺一个事实（例如合同签订日期）时直接问；答案不影响做法时不必问，按最合理的假设继续，并写明这个假设。
律师问怎么办、下一步做什么或从哪里开始，而案件还是空的（没有材料，也没有事实）时，说明正等着确定方向：必须用提问块，给出上传材料、说明事实、先定诉讼请求策略、先做法律检索等做法，不要列一张索取信息的清单。
"reason" 是对律师说的一句话，用「您」，说明为什么现在需要决定；不要复述这里的规则，也不要用第三人称称呼「律师」「他」或「用户」。`
