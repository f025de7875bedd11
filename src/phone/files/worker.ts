/*
 * Offers the private disk's writing and the packing of archives as tasks of a worker.
 */
import { answerTasks } from '../tasks'
import { privateDisk } from './privateDisk'
import { packerFor } from './zip'

const disk = privateDisk(self.name)
const tasks = { write: disk.write, writesAtOnce: disk.writesAtOnce, ...packerFor(disk) }
export type FileTasks = typeof tasks

answerTasks(tasks)
