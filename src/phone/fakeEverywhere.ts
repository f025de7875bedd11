import { beforeEach } from 'vitest'
import { fakePhone } from './fake'

// before a test file's own imports run, and before each of its tests
fakePhone()
beforeEach(() => fakePhone())
