/** Opens the score page and the practice tools, which run in web views. */
export * from './musicWebview'
export * from './tools'
