// In place of the messenger, where people may not choose who they are and whether they have paid.
import { element, leave, shared, show, text, work } from './parts.js'

const NO_MESSENGER = element('h1', {}, '这里还没有接通微信')
const say = (title, ...content) => show(title, content, leave('返回'))

work({
  signIn: () =>
    say(
      '微信登录',
      NO_MESSENGER,
      text('', '请用手机号登录，练习和上课都不受影响。'),
      text('', '云琴房需要绑定微信，接通以后才能使用。'),
    ),
  share(task) {
    const { href } = task.what
    const help = href ? '可以复制下面的地址，自己发给朋友。' : '可以长按图片保存，自己发给朋友。'
    say('分享', NO_MESSENGER, text('', help), shared(task), href && text('quiet address', href))
  },
  pay: () => say('微信支付', element('h1', {}, '这里还没有接通微信支付'), text('', '没有付款。请联系客服购买。')),
})
