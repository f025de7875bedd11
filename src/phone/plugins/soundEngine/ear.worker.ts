import { answerTasks } from '../../tasks'
import { createEar, hearAll } from './ear'

const tasks = { hear: createEar(), hearAll }
export type EarTasks = typeof tasks

answerTasks(tasks)
