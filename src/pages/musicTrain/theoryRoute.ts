import type { Query } from '@/phone'

const route = (name: string, query: { [key: string]: unknown }) =>
  `train/${name}?${new URLSearchParams(Object.entries(query).map(([key, value]) => [key, String(value)]))}`

/** The screen of the theory app that a query asks for; nothing when there is no such screen. */
export function theoryRoute({ name, type = '', level }: Query): string | undefined {
  switch (name) {
    case 'apaperList':
    case 'sampleExam':
    case 'listenTrain':
      return route(name, { type, ...(level && { level }) })
    case 'examAnalysisType': {
      const { levelTypeIdx, questionIdx } = recordOf(type)
      return route(name, { indexObj: JSON.stringify({ levelTypeIdx, questionIdx }) })
    }
    case 'leessContainer':
    case 'AnalysisTable': {
      const { index, id } = recordOf(type)
      return route(name, { index, id })
    }
  }
}

const recordOf = (text: string) => JSON.parse(text) as { [key: string]: unknown }
