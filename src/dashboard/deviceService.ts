import { reactive } from 'vue'
import { loadingOverlay } from '@/frame/dialogs/loadingOverlay'
import { loggerSvc } from '@/logging/loggerSvc'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { openMqtt, type MqttConnection } from './mqttConnection'
import { computeUrl } from './SigV4Utils'

type Listener = (payload: any) => void

const secondsToConnect = 3

let connection: MqttConnection | undefined
let connecting: Promise<void> | undefined
const listeners = new Map<string, Set<Listener>>()

function take(topic: string, text: string): void {
  const own = listeners.get(topic)
  if (!own) return
  try {
    const payload: unknown = JSON.parse(text)
    for (const listener of [...own]) listener(payload)
  } catch (error) {
    loggerSvc.error(error)
  }
}

function lose(): void {
  connection = undefined
  deviceService.connected2Kassaro = false
}

async function connect(): Promise<void> {
  const settings = APPCONFIG.deviceConnectOptions
  if (!settings) return
  loadingOverlay.showNotice('Connecting to your Kassaro')
  const { clientId = 'someClientId' } = settings
  try {
    settings.endpoint = settings.endpoint.toLowerCase()
    connection = await openMqtt(computeUrl(settings), clientId, secondsToConnect, {
      message: take,
      lost: lose,
    })
    deviceService.connected2Kassaro = true
  } catch {
    // Screens tell that there is no connection. The error itself may hold the signed address.
    lose()
  } finally {
    loadingOverlay.hideNotice()
  }
}

/** The one connection to the message broker. It does not come back by itself: another phone may have taken its place. */
export const deviceService = reactive({
  connected2Kassaro: false,
  /** Whether the broker lets this phone hear the topic that it asked for last. */
  isSubscribed: undefined as boolean | undefined,

  /** Settles when it is known whether the connection stands. */
  connect: (): Promise<void> => (connecting ??= connect().finally(() => (connecting = undefined))),

  async subscribe(topic: string): Promise<void> {
    if (connection) deviceService.isSubscribed = await connection.subscribe(topic)
  },

  publish: (topic: string, payload: object): void => connection?.publish(topic, JSON.stringify(payload)),

  isReceiving: (): boolean => !!connection?.isReceiving(),

  /** Returns the function that stops listening. */
  onMessage(topic: string, listener: Listener): () => void {
    const own = listeners.get(topic) ?? new Set()
    listeners.set(topic, own.add(listener))
    return () => own.delete(listener)
  },
})
