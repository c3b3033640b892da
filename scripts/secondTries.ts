import type { Reporter, TestModule } from 'vitest/node'

/** Lists the tests that passed only when they ran again, and why they had failed. */
export default class SecondTries implements Reporter {
  onTestRunEnd(modules: readonly TestModule[]) {
    const tests = modules.flatMap(({ children }) => [...children.allTests()]).filter(test => test.diagnostic()?.flaky)
    if (!tests.length) return
    console.log(`${tests.length} passed only at the second try:`)
    for (const test of tests) {
      const [reason] = String(test.result().errors?.[0].message).split('\n')
      console.log(`  ${test.module.relativeModuleId} › ${test.fullName}\n    ${reason}`)
    }
  }
}
