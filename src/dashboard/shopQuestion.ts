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
 * A question to the shop, over the broker, and for how many seconds its answer is still waited for. Only answers on its own
 * topic are taken: those to other phones too, which are as good, unless it is `once` about something that only this one
 * has chosen.
 */
export function shopQuestion<Answer>(
  take: (answer: Answer) => void,
  { patience = 20, once = false }: { patience?: number; once?: boolean } = {},
) {
  let asked: Command | undefined
  let clock: ReturnType<typeof setInterval> | undefined
  let stopListening = () => {}

  function settle(isUnanswered: boolean): void {
    clearInterval(clock)
    Object.assign(question, { waiting: 0, isUnanswered })
    if (once) stopListening()
  }

  /**
   * An answer finds no way to a connection that was opened after the question. The last second lasts as long as something
   * is arriving.
   */
  function tick(): void {
    if (question.waiting > 1 || !deviceService.isReceiving()) question.waiting -= 1
    if (!question.waiting || !deviceService.connected2Kassaro) settle(true)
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
        settle(false)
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
      settle(false)
      stopListening()
    },
  })
  return question
}
