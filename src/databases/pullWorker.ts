/*
 * Runs `keepPulling` for the database named in a message and posts its errors back.
 */
import { keepPulling } from './keepPulling'
import { LocalCopy } from './localCopy'
import type { ReplicaSource } from './shopDatabase'

onmessage = ({ data: [name, source] }: MessageEvent<[string, ReplicaSource]>) =>
  keepPulling(new LocalCopy(name), source, (error) => postMessage(error))
