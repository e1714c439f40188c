import { keepPulling } from './keepPulling'
import type { LocalCopy } from './localCopy'
import PullWorker from './pullWorker?worker&inline'
import type { ReplicaSource } from './shopDatabase'

/** Pulls beside the page where the browser can, so that it answers its user meanwhile. Returns the way to end it. */
export function startPull(
  copy: LocalCopy,
  source: ReplicaSource,
  fail: (error: unknown) => void,
): () => void {
  if (typeof Worker === 'undefined') {
    const end = new AbortController()
    void keepPulling(copy, source, fail, end.signal)
    return () => end.abort()
  }
  const worker = new PullWorker()
  worker.onmessage = ({ data: error }) => fail(error)
  worker.onerror = ({ message }) => fail(new Error(`No pull: ${message}`))
  worker.postMessage([copy.name, source])
  return () => worker.terminate()
}
