import { reactive } from 'vue'
import { deviceService } from './deviceService'

export interface Command {
  /** A list, or a report. */
  cmd: 'get' | 'reports'
  /** What the shop server knows it by. */
  path: string
  prms: object | ''
}

export type ShopQuestion = ReturnType<typeof shopQuestion>

/**
 * A question to the shop, over the broker. Only answers on its own topic are taken, every one until `stop`; `waiting` says
 * for how many seconds the first one is still waited for.
 */
export function shopQuestion<Answer>(take: (answer: Answer) => void, patience = 20) {
  let asked: Command | undefined
  let clock: ReturnType<typeof setInterval> | undefined
  let stopListening = () => {}

  function settle(): void {
    clearInterval(clock)
    question.waiting = 0
  }

  function tick(): void {
    question.waiting -= 1
    if (question.waiting) return
    settle()
    question.isUnanswered = true
  }

  const question = reactive({
    waiting: 0,
    isUnanswered: false,

    ask(command: Command): void {
      question.stop()
      asked = command
      if (!deviceService.connected2Kassaro) return
      const topic = `fromKassaro/${command.cmd}/${command.path}`
      stopListening = deviceService.onMessage(topic, (answer: Answer) => {
        settle()
        question.isUnanswered = false
        take(answer)
      })
      deviceService.publish('toKassaro', command)
      void deviceService.subscribe(topic)
      question.waiting = patience
      clock = setInterval(tick, 1000)
    },

    async askAgain(): Promise<void> {
      if (!deviceService.connected2Kassaro) await deviceService.connect()
      if (asked) question.ask(asked)
    },

    stop(): void {
      settle()
      question.isUnanswered = false
      stopListening()
    },
  })
  return question
}
