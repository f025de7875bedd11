import { errorJSON } from '@/data/values'

type Job = () => unknown

const POLL = 2000

const jobs: Job[] = []
let state: 'INIT' | 'EMPTY' | 'DOING' = 'INIT'

/** Starts the queue; later calls change nothing. */
export function initBackAffairQueueSystem() {
  if (state !== 'INIT') return
  state = 'EMPTY'
  setInterval(run, POLL)
}

/** Background jobs run one at a time, in order. A job that fails is logged and dropped. */
export function pushAffair(job: Job) {
  jobs.push(job)
  run()
}

async function run() {
  if (state !== 'EMPTY' || !jobs.length) return
  state = 'DOING'
  while (jobs[0]) {
    try {
      await jobs[0]()
    } catch (error) {
      console.error(`[${Date.now()}] manageAffair error: `, errorJSON(error))
    }
    jobs.shift()
  }
  state = 'EMPTY'
}
