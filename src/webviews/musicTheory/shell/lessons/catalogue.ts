export interface Lesson {
  lessonId: number
  title: string
  title2: string
  /** Its cell of the icon sheet. */
  icon: [column: number, row: number]
}
const lesson = (lessonId: number, title: string, title2: string, ...icon: Lesson['icon']): Lesson => ({
  lessonId,
  title,
  title2,
  icon,
})

/** A lesson is opened by its place: category and lesson, both from 1. */
export const lessonCatalogue: { category: string; dList: Lesson[] }[] = [
  {
    category: '基础知识',
    dList: [
      lesson(10, '五线谱介绍，谱号', '学习和掌握五线谱，高音和低音谱号，和小节线', 0, 0),
      lesson(11, '音符时值（持续时间长短）', '学习和掌握音符的五种时值长度以及不同符尾和时值的对应关系', 2, 0),
      lesson(12, '小节和拍号', '学习和掌握小节，和不同节拍号情况下一个小节包含的音符数量', 1, 0),
      lesson(13, '休止符', '学习和掌握不同类型的休止符', 3, 0),
      lesson(14, '附点和延音线', '学习和掌握附点和延音线对音符时值的改变', 4, 0),
      lesson(20, '全音、半音和临时记号', '掌握全音、半音和临时记号', 0, 1),
    ],
  },
  {
    category: '节奏和节拍',
    dList: [
      lesson(15, '单拍子和复拍子', '了解基本的单拍子和复拍子的种类', 5, 0),
      lesson(16, '混合复拍子', '了解更复杂的混合复拍子', 6, 0),
    ],
  },
  {
    category: '音阶和调号',
    dList: [
      lesson(21, '大调音阶', '学习如何构建大调音阶', 2, 1),
      lesson(22, '小调音阶', '学习如何构建小调音阶', 3, 1),
      lesson(23, '调式音级名称', '掌握每个音阶的特定名称', 4, 1),
      lesson(24, '调号', '掌握调号和调式的标记', 0, 2),
      lesson(25, '调号的计算', '学习和掌握调号的计算方法', 0, 2),
    ],
  },
  {
    category: '音程',
    dList: [
      lesson(30, '音程级数的计算', '学会数音程是几度', 1, 2),
      lesson(31, '音程性质的计算', '用一句口诀分清大、小、纯、增、减', 1, 2),
      lesson(32, '音程的构写', '从一个音出发写出音程', 1, 2),
      lesson(33, '音程转位', '学会上下交换以后变成什么', 2, 2),
    ],
  },
  {
    category: '和弦',
    dList: [
      lesson(40, '三和弦', '认识大、小、增、减四种三和弦', 6, 2),
      lesson(42, '三和弦转位', '认识六和弦和四六和弦', 3, 2),
      lesson(45, '七和弦', '在三和弦上再叠一个三度', 5, 1),
      lesson(47, '七和弦转位', '认识五六、三四和二和弦', 5, 2),
    ],
  },
  {
    category: '全音阶和弦',
    dList: [
      lesson(43, '调内三和弦', '一个调里有哪七个三和弦', 3, 2),
      lesson(44, '用罗马数字标记调内和弦：三和弦', '用罗马数字写出和弦', 0, 3),
      lesson(46, '调内七和弦', '一个调里有哪七个七和弦', 5, 1),
      lesson(51, '和弦的声部排列', '四个声部怎样分配和弦音', 4, 2),
      lesson(52, '分析一首名曲', '用学过的和弦分析《欢乐颂》', 1, 1),
    ],
  },
]
