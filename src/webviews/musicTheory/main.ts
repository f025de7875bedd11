import '@vexflow-fonts/leland/index.css'
import '@/ui/look/index.css'
import { createApp } from 'vue'
import { pause } from '@/data/pause'
import { dialogs, events, view } from '@/phone'
import './look.css'
import { router } from './router'
import { userId } from './shared/store'
import TheoryApp from './TheoryApp.vue'

// the page around this one says who is learning: a word, "@" and the id
view.expose('window', { jsfunction: (text: string) => userId.set(text.split('@')[1] ?? '') })

// a phone marks its tablets by itself
if (!view.inPhone && Math.min(innerWidth, innerHeight) > 512) document.documentElement.dataset.device = 'iPad'

// staves are measured by their signs, but a line that hangs keeps nobody out
await Promise.race([document.fonts.load('30pt Leland', '\uE050').catch(console.error), pause(3000)])
const app = createApp(TheoryApp)
app.config.errorHandler = (error, _component, where) => console.error('抛出全局异常 errorHandler', where, error)
app.use(router).mount('#app')

// the first call loads the script of the dialogs: now, while there is a line. Later nothing could say that it is gone
setTimeout(() => dialogs.hideLoading(), 1000)

/** What was handed in without a line. */
const sendWaiting = () => import('./shared/handedIn').then((handedIn) => handedIn.sendWaiting()).catch(console.error)
// the first screen needs the line for itself; not every line tells that it is back
setTimeout(sendWaiting, 3000)
setInterval(sendWaiting, 60_000)
events.on('online', sendWaiting)
// where there is no phone to tell it
if (!view.inPhone) addEventListener('online', () => events.emit('online'))
