import { qualityQuestions } from './qualityQuestions'
import { interval } from './tables/interval'

export const createIntervalQuestion = qualityQuestions(interval, '音程')
