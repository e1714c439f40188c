/*
 * Runs a calculator whose state lives in closure variables, with only the display, the tape and
 * the keys on a reactive object. Digits build up the display, an operation key folds the typed
 * number into `total` and waits in `pending`, and "=" applies what is pending and remembers it in
 * `last`. `isNewNumber` ties these together: it is set with every shown result, so that the next
 * digit starts a number instead of extending the result.
 */
import { reactive } from 'vue'

type Operation = (total: number, operand: number) => number

const operations = {
  '+': (total, operand) => total + operand,
  '-': (total, operand) => total - operand,
  '*': (total, operand) => total * operand,
  '/': (total, operand) => total / operand,
  /** Takes a percentage off. */
  '/100': (total, operand) => total - total * (operand / 100),
} satisfies Record<string, Operation>

export type OperationKey = keyof typeof operations

/**
 * A pocket calculator, strictly from left to right, and each further "=" repeats the last
 * operation.
 */
export function calculatorCntrlr() {
  let isNewNumber = true
  let total: number | undefined
  let typed: number | undefined
  let pending: Operation | undefined
  let last: { operation?: Operation; operand: number } = { operand: 0 }

  // 0 / 0 leaves no total and is shown as 0, while 8 / 0 stays Infinity.
  const numberOrNone = (value: number) => (Number.isNaN(value) ? undefined : value)

  function show(): void {
    calculator.output = String(total ?? 0)
    isNewNumber = true
  }

  const calculator = reactive({
    /** The tape: what was typed since the last "=". */
    theOutput: '',
    output: '0',

    updateOutput(digit: string) {
      calculator.output = isNewNumber || calculator.output === '0' ? digit : calculator.output + digit
      calculator.theOutput += digit
      isNewNumber = false
      typed = Number(calculator.output)
    },

    updateDot() {
      const begins = isNewNumber || calculator.output === '0'
      if (!begins && calculator.output.includes('.')) return
      calculator.output = begins ? '0.' : `${calculator.output}.`
      calculator.theOutput += '.'
      isNewNumber = false
    },

    operate(key: OperationKey) {
      // With nothing typed since the last operation, the key only replaces the pending one: 5 + *
      // 3 = gives 15.
      if (typed !== undefined)
        total = total !== undefined && pending ? numberOrNone(pending(total, typed)) : typed
      calculator.theOutput += key
      show()
      pending = operations[key]
      typed = undefined
    },

    calculate() {
      if (!isNewNumber) last.operand = typed = Number(calculator.output)
      if (pending) {
        total = numberOrNone(pending(total ?? 0, typed ?? 0))
        last.operation = pending
      } else {
        // Repeats on the shown result: 100 /100 10 = gives 90, and the next "=" takes 10 percent
        // off that, which is 81.
        total = last.operation && total !== undefined ? numberOrNone(last.operation(total, last.operand)) : 0
      }
      show()
      calculator.theOutput = calculator.output
      pending = typed = undefined
    },

    clear() {
      // `last` stays, but without a total it is not applied, so "=" shows 0 after this.
      total = typed = pending = undefined
      calculator.theOutput = ''
      show()
    },
  })
  return calculator
}
