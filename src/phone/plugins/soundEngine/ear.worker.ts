import { answerTasks } from '../../tasks'
import { createEar, hearAll } from './ear'

/** `begin` tells that somebody hears. */
const tasks = { begin() {}, hear: createEar(), hearAll }
export type EarTasks = typeof tasks

answerTasks(tasks)
