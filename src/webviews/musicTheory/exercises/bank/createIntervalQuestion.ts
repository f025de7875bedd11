/*
 * Makes the interval questions from their table, with the maker that chords share.
 */
import { qualityQuestions } from './qualityQuestions'
import { interval } from '../../shared/tables/interval'

export const createIntervalQuestion = qualityQuestions(interval, '音程')
