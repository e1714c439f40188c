import type { StoredDocument } from './storedDocument'

export interface FeedbackQuestion {
  question: string
  /** "1": one of the options, "2": several. Anything else, or none, is answered in words. */
  answer_type?: string
  /** How many options there are, "2" to "7". */
  answer_number?: string
  /** The options by their positions from "0". */
  answer?: Record<string, { value: string }>
}

export interface FeedbackContent {
  title: string
  form: FeedbackQuestion[]
}

export interface FeedbackForm extends StoredDocument, FeedbackContent {
  id: number | string
}

export interface FeedbackReply {
  /** Two characters, the time in milliseconds, "_" and the form's id. */
  _id: string
  /** The customer's key. */
  c: string | number
  /** By the position of the question. Of several options, each with whether it was chosen. Other programs write them. */
  answer?: Record<number, string | Record<string, boolean> | undefined>
}
