import { defineStore } from 'pinia'
import type { Rating } from '@/data/backend'
import type { HandedRow } from '@/data/rows'
import { deepClone } from '@/data/values'

type Member = HandedRow<'campMember'>
/** The list of lesson records adds the texts of its headings, and what pupils have said. */
type LessonRecord = HandedRow<'lessonRecord'> & { ratings?: Rating[]; pupils?: string }

/** Records that one camp, lesson or homework page hands to the next, which need not load them again. */
export const useTaskStore = defineStore('task', {
  state: () => ({
    taskDetail: {} as HandedRow<'musicTask'>,
    srcAnswer: {} as HandedRow<'musicTaskAnswer'>,
    /** The user's membership in the camp that is shown. */
    campRelation: { objectId: '' } as Member,
    auditionClassInfo: {} as HandedRow<'auditionClass'>,
    activeTeacherMember: {} as Member,
    activeLessonRecord: {} as LessonRecord,
  }),
  actions: {
    setActiveTask(task: HandedRow<'musicTask'>) {
      this.taskDetail = task
    },
    setActiveAnswer(answer: HandedRow<'musicTaskAnswer'>) {
      this.srcAnswer = answer
    },
    setCampRelation(member: Member) {
      this.campRelation = deepClone(member)
    },
    setCampMemberName(name: string) {
      if (this.campRelation) this.campRelation.remarkName = name
    },
    setAuditionClass(request: HandedRow<'auditionClass'>) {
      this.auditionClassInfo = request
    },
    setActiveTeacherMember(member: Member) {
      this.activeTeacherMember = deepClone(member)
    },
    setActiveLessonRecord(record: LessonRecord) {
      this.activeLessonRecord = record
    },
  },
})
