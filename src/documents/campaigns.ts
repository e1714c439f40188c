import type { StoredDocument } from './storedDocument'

/** "completed" is sent, or switched off. */
export type SendingStatus = 'pending' | 'completed' | 'failed'

export interface TemplateMessage {
  message: string
  /** False for a text that is new or was changed since it was approved. */
  bApproved?: boolean
  /** Milliseconds as text. */
  modifiedTs?: string
}

/** Ready messages for one occasion. */
export interface TemplateType extends StoredDocument {
  name: string
  templates: TemplateMessage[]
  iPendingCount?: number
}

/** There from the first start, and kept: the campaign screen looks for them by these names. */
export const defaultTemplateTypes = ['birthday', 'anniversary', 'bbc', 'custom']

export interface Addressed {
  /** Of the customer's document. */
  _id: string
  status: SendingStatus
}

/** What goes to whom. */
export interface CustomerMessage extends StoredDocument {
  customers: Addressed[]
  status: SendingStatus
  message: string
  templateType?: TemplateType
  template?: TemplateMessage
  sendEmail?: boolean
  /** The message is kept as a template: of the chosen type, or of a new one of this name. */
  isTemplate?: boolean
  templateTypeName?: string
  /** The form that the message asks to fill in. */
  feedbackFormId?: string | number
}

/** Sent once. */
export interface Campaign extends CustomerMessage {
  /** "1": at `eventDateTime`, otherwise at once. */
  event_sheduled?: '' | '1'
  /** Milliseconds, as a number or as text. */
  eventDateTime?: number | string
}

export interface Timetable {
  /** 0 Sunday to 6 Saturday, in the order in which they were added. */
  dayOfWeekArr: number[]
  /** Each on 1 January 1970: only the time of day counts. */
  timeOfDayArr: string[]
}

/** Sent again and again between two days. */
export interface ScheduledCampaign extends CustomerMessage, Timetable {
  startDate: string
  endDate: string
}

/** Greets each customer on a day of their own, or before it. */
export interface Wisher extends CustomerMessage, Timetable {
  type: 'birth_date' | 'anniversary'
  /** "true": on the day itself. */
  onType: 'true' | 'false'
  daysBefore: number
  /** "true": on each of the week days in the `daysBefore` days. */
  repeat: 'true' | 'false'
}

export const longestAhead = 366
export const isDaysBefore = (days: unknown): boolean =>
  Number.isInteger(Number(days)) && Number(days) >= 0 && Number(days) <= longestAhead

export interface Visit extends StoredDocument {
  /** ISO text; none when it was emptied. */
  date: string | null
  total?: number | null
  comments?: string
  customers: { _id: string; name: string }[]
}

/** Who gets the shop's reports by mail, and when. */
export interface AutoReport extends StoredDocument {
  dayOfWeekArr: number[]
  emailArr: string[]
  dayOfMonth?: number
  status: SendingStatus
}

/** Phone numbers that must not get promotions; the newest record holds. */
export interface DoNotDisturb extends StoredDocument {
  numberArr?: string[]
  lastUpdated?: number
}

/** Customers have their numbers without it. */
export const withoutCountryCode = (number: string): string =>
  number.length === 12 ? number.slice(2) : number

/** Nobody wants a promotion at night: what falls due then waits for the morning. */
export const firstSendingHour = 9
export const isSendingHour = (hour: number): boolean => hour >= firstSendingHour && hour < 21
