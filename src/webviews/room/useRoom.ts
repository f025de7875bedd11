import { computed, onScopeDispose, ref, shallowReactive, shallowRef, watch } from 'vue'
import type { Elsewhere, Heard, People, Somebody } from '@/data/rooms'
import { request } from '@/phone'
import { useBoard } from './board'
import { callsOver } from './calls'
import { useFilm } from './film'
import { lineOf } from './line'
import { ownMedia } from './ownMedia'
import { ask } from './outside'
import { entryOf, type Task } from './task'

/** After a restart of the server everybody has come back by then. */
const REUNION = 5000
const FIRST_TRIES = 10

export type Trouble = 'full' | 'unknown' | 'failed' | 'replaced' | 'changed' | 'over'

const broken = (whose: string) => `${whose}的网络断了，正在重新连接…`

/** A visit to a live room, from entering to leaving. `move` hears of another one, in which the lesson is held. */
export function useRoom(task: Task, move: (elsewhere: Elsewhere) => void) {
  const seat = crypto.randomUUID()
  const isMonitor = task.method === 'showMonitor'
  const me = ref('')
  /** What the server told last. */
  const told = shallowRef<People>()
  const people = shallowRef<Somebody[]>([])
  const trouble = ref<Trouble>()
  const isBroken = ref(false)
  let reunion: ReturnType<typeof setTimeout> | undefined
  let isStopped = false

  const line = lineOf(seat, { heard, lost: () => void enter().catch(console.error) })
  const own = ownMedia((kind) => {
    calls.send(kind)
    line.say({ media: media() })
  })
  const calls = callsOver({ tracks: own.tracks, say: line.say, isMonitor })
  const board = useBoard(line.say)
  const film = useFilm({ seat, people, own: own.tracks, streams: calls.streams })
  /** The lesson counts once both reach each other. */
  const reached = () => people.value.flatMap(({ id }) => (calls.stood.get(id) ? id : []))
  const media = () => ({
    microphone: own.sends('audio'),
    camera: own.sends('video'),
    films: film.isRunning.value,
    reaches: reached(),
  })
  watch([film.isRunning, () => reached().join()], () => line.say({ media: media() }))
  /** Seats that are scrolled away. A film shows them all the same. */
  const hidden = shallowReactive(new Set<string>())
  watch(() => (film.isRunning.value ? [] : [...hidden]), calls.overlook)

  function meet(newest: People) {
    told.value = newest
    // those who have not yet come back after a restart of the server are still seen and heard
    const others = reunion ? people.value.filter(({ id }) => calls.stood.get(id)) : []
    people.value = [...newest.people, ...others.filter(({ id }) => !newest.people.some((one) => one.id === id))]
    calls.follow(people.value, me.value)
  }

  function heard(said: Heard) {
    if ('people' in said) return meet(said)
    if ('images' in said) return board.renew(said.images)
    if ('film' in said) return film.shoot(said.film)
    if ('replaced' in said) return end('replaced')
    if ('changed' in said) return end('changed')
    if ('over' in said) return end('over')
    if ('elsewhere' in said) return follow(said.elsewhere)
    const { from, data } = said
    if ('call' in data) calls.heard(from, data)
    else board.heard(data)
  }

  async function enter() {
    const isAgain = !!me.value
    isBroken.value = isAgain
    // somebody may think about the question for the camera: until then they take no place
    if (!isAgain && !isMonitor) await own.start()
    if (isStopped) return
    const entry = async () => ({
      ...(await entryOf(task, isAgain)),
      media: media(),
      ...(isAgain && { page: board.page.value }),
    })
    const entered = await line.enter(entry, isAgain ? Infinity : FIRST_TRIES)
    if (entered.code === '0003') return follow(entered)
    if (entered.code !== '0000') return end(entered.code === '0001' ? 'full' : 'unknown')
    if (isStopped) return
    if (isAgain) awaitOthers()
    me.value = entered.id
    calls.useServers(entered.iceServers)
    board.load(entered)
    // what was drawn while the line was broken is still on its way
    line.unsent.forEach(({ data }) => board.heard(data))
    film.shoot(entered.film)
    isBroken.value = false
    if (isAgain) calls.renew(entered.people, me.value)
    meet(entered)
    line.listen()
  }

  function awaitOthers() {
    clearTimeout(reunion)
    reunion = setTimeout(() => {
      reunion = undefined
      if (told.value) meet(told.value)
    }, REUNION)
  }

  function stop() {
    isStopped = true
    clearTimeout(reunion)
    film.close()
    line.close()
    calls.close()
    own.close()
  }
  function follow({ channel, method }: Elsewhere) {
    stop()
    move({ channel, method })
  }
  function end(why: Trouble) {
    stop()
    trouble.value = why
  }
  /**
   * Answers once the lesson is written down, so that whoever looks next finds it. A recorded room's film is told, too.
   */
  async function leave(): Promise<string | undefined> {
    await film.finish()
    stop()
    const left = await ask<{ film?: string }>('/rooms/leave', { seat }).catch(() => undefined)
    return left?.film
  }

  /** The back key closes the page at once. */
  function goodbye() {
    void request({ url: '/rooms/leave', method: 'POST', data: { seat }, outlives: true }).catch(() => {})
    stop()
  }
  addEventListener('pagehide', goodbye)
  onScopeDispose(() => {
    removeEventListener('pagehide', goodbye)
    stop()
  })
  watch(() => people.value.length, own.fitTo)
  enter().catch(() => end('failed'))

  const ownPicture = computed(() => own.tracks.video && new MediaStream([own.tracks.video]))

  const unreached = computed(() => {
    const isGone = ({ id, isLost }: Somebody) => calls.unreached.has(id) || (isLost && !calls.streams.has(id))
    const [first, ...others] = people.value.filter(isGone)
    if (!first) return ''
    // the server sees them, so their line is whole: there is no way from here to there
    if (!first.isLost && !calls.stood.has(first.id)) return '连不上对方的声音和画面，请换一个网络（例如手机流量）再试'
    return broken(others.length ? `${first.nickName}等${others.length + 1}人` : first.nickName)
  })
  const lost = ref('')
  watch(unreached, async (text) => {
    // when the server doesn't answer either, it is this line
    const said = text && ((await line.isAlive()) ? text : broken('您'))
    if (text === unreached.value) lost.value = said
  })
  const hint = computed(() => {
    if (!me.value) return '正在进入琴房…'
    if (isBroken.value) return broken('您')
    return (
      lost.value ||
      [told.value?.isDeleted && '这间琴房已被删除，离开后不能再进入。', own.hint.value].filter(Boolean).join('')
    )
  })
  return {
    title: computed(() => told.value?.title ?? '云琴房'),
    me,
    people,
    awaited: computed(() => told.value?.awaited ?? []),
    isOver: computed(() => Boolean(told.value?.isOver)),
    trouble,
    hint,
    isMonitor,
    own,
    board,
    isFilming: film.isRunning,
    leave,
    see: (id: string, isInSight: boolean) => (isInSight ? hidden.delete(id) : hidden.add(id)),
    streamOf: (id: string) => (id === me.value ? ownPicture.value : calls.streams.get(id)),
  }
}
