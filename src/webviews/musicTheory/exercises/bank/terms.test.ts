/*
 * Holds the judge of typed answers against a table of translations. Both types of question are
 * made once, and all tests wait for the same promise. The first test compares the terms of the
 * bank with those of the table; then each row is tried with wordings that must be accepted and
 * with near ones that must be refused.
 */
import { expect, it } from 'vitest'
import { isRight } from './testQuestions'
import { createMusicalNotationQuestion } from './createMusicalNotationQuestion'

/**
 * The count is only an upper limit and has to stay above the number of terms in either type, or
 * some would be missing at random.
 */
const questions = Promise.all(
  (['musicalNotation', 'musicalNotationM'] as const).map((type) => createMusicalNotationQuestion(type, 99)),
).then((both) => both.flat())

/** As textbooks translate them, and as children write it; then what only comes near. */
const ANSWERS: [term: string, right: string, wrong: string][] = [
  ['Largo', '广板 宽广的 广板（宽广地）', '慢板 行板'],
  ['Lento', '慢板 缓慢地 慢', '柔板 行板 稍慢'],
  ['Adagio', '柔板 慢板 从容地 慢', '行板 广板'],
  ['Andante', '行板 步行的速度 像散步', '小行板 中板'],
  ['Moderato', '中板 中速 中等速度 不快不慢', '中强 行板'],
  ['Allegretto', '小快板 稍快 稍快的速度 有点快', '快板 行板 快'],
  ['Allegro', '快板 快速地 快 像小跑', '小快板 急板 快一点'],
  ['Vivace', '活板 活泼的快板 活泼地 快速、活泼地', '快板 急板'],
  ['Presto', '急板 急速地 很快', '最急板 快板 极快'],
  ['ritardando', '渐慢 逐渐变慢 渐渐慢下来 速度逐渐放慢 越来越慢 逐渐放慢速度 逐渐减速', '慢 稍慢 渐弱 突慢 逐渐加速'],
  ['accelerando', '渐快 逐渐加快 渐渐地变快 越来越快 逐渐加快速度', '快 稍快 渐强 逐渐减速'],
  ['a tempo', '原速 回到原速 恢复原来的速度 回原速 按原速', '自由速度 从头反复 原来'],
  ['pp', '很弱 甚弱 非常弱', '弱 最弱 极弱 中弱'],
  ['p', '弱 弱奏 轻 小声', '很弱 中弱 渐弱'],
  ['mp', '中弱', '弱 中强'],
  ['mf', '中强 中等强度', '强 中弱'],
  ['f', '强 强奏 大声', '很强 中强 突强'],
  ['ff', '很强 甚强', '强 最强 极强'],
  [
    'crescendo',
    '渐强 逐渐变大 逐渐增强 渐渐变响 声音渐渐变强 慢慢变强 由弱到强 声音越来越大',
    '强 突强 渐弱 渐快 速度逐渐变大',
  ],
  ['diminuendo', '渐弱 逐渐变小 逐渐减弱 越来越弱', '弱 渐强 渐慢'],
  ['sf', '突强 特强 突然加强', '强 很强 渐强'],
  ['legato', '连奏 连音 连贯地 圆滑地 圆滑连贯地', '断奏 保持'],
  ['staccato', '断奏 跳音 顿音 断音 断奏，跳音', '连奏 重音'],
  ['dolce', '柔和地 甜美的 温柔地 柔和而甜美地', '柔 弱 优美地'],
  ['cantabile', '如歌地 如歌的 像唱歌一样 歌唱般地', '独唱 歌'],
  ['D.C.', '从头反复 从头再奏 从头重复 从头开始 从头再奏一遍', '从记号处反复 反复'],
  ['Fine', '结束 终止 曲终 乐曲结束 结束处 结束了', '从头反复 延长'],
  ['solo', '独奏 独唱 独奏或独唱 一个人', '合奏 齐奏'],
  ['tutti', '全奏 合奏 全体合奏 全体演奏 所有人一起演奏', '独奏 一个人奏'],
  ['fermata', '自由延长记号 延长记号 延长号 延长', '延音线 终止记号'],
  ['Grave', '庄板 壮板 沉重地 庄严、沉重地', '广板 慢板'],
  ['Andantino', '小行板 比行板稍快', '行板 小快板'],
  ['Prestissimo', '最急板 极快 最快', '急板 快板'],
  ['rallentando', '渐慢 逐渐变慢', '慢板 渐快'],
  ['rubato', '自由速度 弹性速度 节奏自由 速度自由', '原速 渐慢'],
  ['meno mosso', '稍慢 慢一些 慢一点 更慢 慢些 速度稍慢一点', '慢 渐慢 慢板 稍快'],
  ['più mosso', '稍快 快一些 更快 快一点儿', '快 渐快 快板 稍慢'],
  ['morendo', '逐渐消失 渐渐地消失 声音逐渐消失', '渐弱 渐慢'],
  ['fp', '强后突弱 强后即弱 强后立即弱 先强后突弱 先强后弱 先强再弱', '突强 强弱 弱后突强 先弱后强 渐弱'],
  ['maestoso', '庄严地 雄伟地 庄严雄伟地', '沉重地 激动地'],
  ['espressivo', '富于表情地 有表情地 富有感情地 有表现力地', '热情地 表情'],
  ['grazioso', '优美地 优雅地 典雅的', '柔和地 活泼地'],
  ['giocoso', '欢乐地 诙谐地 快乐地', '热情地 优美地'],
  ['con brio', '有活力地 有精神地 充满活力地 有生气地', '平静地 热情地'],
  ['con moto', '稍快 生动地', '渐快 慢一点'],
  ['con fuoco', '热情如火 火热地 热烈地 如火一般地', '激动地 活泼地'],
  ['animato', '活泼地 生气勃勃地 有生气地', '热情地 优美地'],
  ['tranquillo', '平静地 安静地 宁静的', '柔和地 悲伤地'],
  ['agitato', '激动地 激动不安地', '热情地 活泼地'],
  ['appassionato', '热情地 充满激情地 富有热情的', '激动地 柔和地'],
  ['leggiero', '轻快地 轻巧地 轻盈的', '快 弱'],
  ['marcato', '着重地 强调地 加重', '突强 断奏'],
  ['sostenuto', '持续地 保持 延续地', '连贯地 渐慢'],
  ['scherzando', '诙谐地 戏谑地 开玩笑地', '欢乐地 优雅地'],
  ['pizzicato', '拨奏 拨弦 用手指拨 用手指拨弦', '用弓 断奏'],
  ['arco', '用弓 用弓拉奏 弓奏 用弓演奏', '拨奏 拨弦'],
  ['con sordino', '带弱音器 加弱音器 用弱音器 装上弱音器', '不用弱音器 弱音器 弱'],
  ['poco a poco', '逐渐地 渐渐地 一点一点地 一点点', '一点 渐慢'],
  ['molto', '很 非常 十分', '稍 更'],
  ['sempre', '始终 一直 总是 始终地', '同样 逐渐'],
  ['simile', '同样地 同前 照此继续 与前面相同 和前面一样', '始终 反复'],
  ['D.S.', '从记号处反复 从记号处再奏 从记号处重复', '从头反复 反复记号'],
  ['senza', '没有 不用 无', '带 加'],
]

/**
 * Questions are found by this exact title, so the space and the full-width question mark have to
 * match the bank.
 */
const titleOf = (term: string) => `${term} 是什么意思？`

it('leaves out no term', async () => {
  // Sorting is needed because the bank returns its questions in random order. The comparison works
  // both ways: a term without a row fails, and so does a row without a question or a term that is
  // asked twice. Whoever adds a term to the bank has to add a row here.
  expect((await questions).map(({ title2 }) => title2).sort()).toEqual(ANSWERS.map(([term]) => titleOf(term)).sort())
})

it.each(ANSWERS)('%s is %s, but not %s', async (term, right, wrong) => {
  // A term without a question fails in the next line, where its answer is read.
  const question = (await questions).find(({ title2 }) => title2 === titleOf(term))!
  // The first entry of the stored answer, which must pass the judge like any other wording.
  const [solution] = question.questionAnswer.content as string[]
  // Wordings are separated by spaces, so none can contain one; the full-width comma in 快速、活泼地
  // keeps it a single answer. Largo is tried with three wordings and the stored solution.
  const refused = [...right.split(' '), solution!].filter((text) => !isRight(question, text))
  // A lone full stop or a lone 地 is tried for every term, since an answer without content must not
  // pass.
  const taken = [...wrong.split(' '), '。', '地'].filter((text) => isRight(question, text))
  // Both lists are compared at once, so a failure shows all the wordings that were misjudged for
  // the term, not just the first.
  expect([refused, taken]).toEqual([[], []])
})
