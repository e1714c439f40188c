/*
 * Starts the Chromium named by the CHROMIUM variable and steers its one page over the DevTools
 * protocol, through two pipes instead of a socket. Each command goes out as JSON with a number of
 * its own, and the answer that carries this number settles the promise waiting for it. Opening
 * attaches to the page before anything else is asked of it, because the session id gained there
 * addresses the later commands. Once load has found the global bench object, its members can be
 * called by name, with argument and result types taken from the page's own code.
 */
import { spawn } from 'node:child_process'
import type { Readable, Writable } from 'node:stream'
import type { bench as Bench } from './page'

type Member = keyof typeof Bench
type Result<M extends Member> = Awaited<ReturnType<(typeof Bench)[M]>>

interface Answer {
  id?: number
  result?: { exceptionDetails?: { exception?: { description?: string } }; result?: { value: unknown } }
  error?: { message: string }
}

const flags = [
  ...['--headless=new', '--remote-debugging-pipe', '--no-sandbox', '--no-first-run', '--disable-quic'],
  ...['--disable-background-networking', '--disable-component-update', '--disable-sync'],
  // The page is to run as one that somebody looks at.
  ...['--disable-renderer-backgrounding', '--disable-background-timer-throttling', '--window-size=1280,800'],
]

/**
 * A browser with one page. The tools for browser tests would do, but they keep a copy of everything that a page
 * receives, which takes it longer than the work that is measured.
 */
export class Browser {
  private readonly program
  private readonly waiting = new Map<number, (answer: Answer) => void>()
  private sent = 0
  private sessionId?: string

  private constructor(profile: string, more: string[]) {
    const words = [...flags, ...more, `--user-data-dir=${profile}`, 'about:blank']
    // With the pipe flag, Chromium reads commands from descriptor 3 and writes answers to
    // descriptor 4, so the two pipes must stand at these places of stdio.
    this.program = spawn(process.env.CHROMIUM!, words, {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    })
    let text = ''
    ;(this.program.stdio[4] as Readable).setEncoding('utf8').on('data', (part: string) => {
      // Messages end with a zero byte, but a chunk may end anywhere: of '{"id":1}\0{"i' the first
      // part is parsed, and '{"i' stays in text until the rest arrives.
      const answers = (text + part).split('\0')
      text = answers.pop()!
      for (const answer of answers.map((text) => JSON.parse(text) as Answer)) {
        // Events carry no id and fall to 0, for which nobody waits, as the first command has the
        // number 1.
        this.waiting.get(answer.id ?? 0)?.(answer)
        this.waiting.delete(answer.id ?? 0)
      }
    })
  }

  static async open(profile: string, ...more: string[]): Promise<Browser> {
    const browser = new Browser(profile, more)
    const { targetInfos } = await browser.ask<{ targetInfos: { type: string; targetId: string }[] }>(
      'Target.getTargets',
    )
    const { targetId } = targetInfos.find(({ type }) => type === 'page')!
    const { sessionId } = await browser.ask<{ sessionId: string }>('Target.attachToTarget', {
      targetId,
      flatten: true,
    })
    browser.sessionId = sessionId
    await browser.ask('Emulation.setFocusEmulationEnabled', { enabled: true })
    return browser
  }

  private async ask<T>(method: string, params: object = {}): Promise<T> {
    const id = ++this.sent
    const answered = new Promise<Answer>((resolve) => this.waiting.set(id, resolve))
    const { sessionId } = this
    ;(this.program.stdio[3] as Writable).write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
    const { result, error } = await answered
    if (error) throw new Error(`${method}: ${error.message}`)
    return result as T
  }

  slowDown = (rate: number) => this.ask('Emulation.setCPUThrottlingRate', { rate })

  /** Resolves when the page's scripts are there. */
  async load(url: string): Promise<void> {
    await this.ask('Page.navigate', { url })
    while ((await this.evaluate('typeof bench')) !== 'object')
      await new Promise((resolve) => setTimeout(resolve, 20))
  }

  private async evaluate(expression: string): Promise<unknown> {
    // An expression that throws still counts as an answered command: its failure comes in
    // exceptionDetails, not in the error that ask looks at.
    const { result, exceptionDetails } = await this.ask<NonNullable<Answer['result']>>('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
    })
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description)
    return result?.value
  }

  /** Requests are refused with texts and records, of which the browser would tell no more than "Object". */
  call = <M extends Member>(member: M, ...words: Parameters<(typeof Bench)[M]>) =>
    this.evaluate(`(async () => bench.${member}(...${JSON.stringify(words)}))().catch((refusal) => {
      throw refusal instanceof Error ? refusal : new Error(JSON.stringify(refusal))
    })`) as Promise<Result<M>>

  async close(): Promise<void> {
    const closed = new Promise((resolve) => this.program.once('exit', resolve))
    // JSON leaves out an undefined sessionId, so the command goes to the browser instead of the
    // page. The exit listener is already set by then, so a quick exit cannot be missed.
    this.sessionId = undefined
    await this.ask('Browser.close')
    await closed
  }
}
