/** The classes of a band and the parts of each. Rows hold these texts. */
export const classList = [
  {
    className: '管乐团',
    partList: ['双簧管', '长笛', '单簧管', '大管', '萨克斯', '圆号', '小号', '低音铜管'],
  },
]
