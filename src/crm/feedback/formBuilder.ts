/*
 * Puts a feedback form together in memory and sends it as a whole. `question` holds the one being
 * written; `formCreate` moves it to the end of `completeForm` and starts an empty one, and
 * `submitFeedback` sends the collected form. `canCreate` and `formCreate` both rely on
 * `optionPlaces` for which options count.
 */
import { campaignServerApis } from '@/api/campaignServerApis'
import type { FeedbackContent, FeedbackForm, FeedbackQuestion } from '@/documents/feedback'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { saveRecord, tell } from '../saveRecord'
import { feedBackSvc } from './feedBackSvc'

export const isChoice = ({ answer_type }: FeedbackQuestion): boolean =>
  answer_type === '1' || answer_type === '2'

/**
 * Made anew on each call, because the builder writes into `answer` and `form`; a shared object
 * would carry old input into the next question.
 */
const newQuestion = (): FeedbackQuestion => ({ question: '', answer: {} })
const newForm = () => ({
  question: newQuestion(),
  completeForm: { title: '', form: [] } as FeedbackContent,
})

/** A form is made of one question after the other, and sent when it is complete. */
export function installFormBuilder<S extends RootState>(screen: S) {
  const scope = install(screen, {
    ...newForm(),

    get savedForms() {
      return feedBackSvc.getAllFeedbackForm()
    },
    /** The positions of the options that are asked for. */
    get optionPlaces(): number[] {
      const { question } = scope
      // An `answer_number` of 3 gives [0, 1, 2]; without a number, or for a question that is no
      // choice, there are no places.
      return isChoice(question) ? [...Array(Number(question.answer_number ?? 0)).keys()] : []
    },
    get canCreate(): boolean {
      const { question, optionPlaces } = scope
      // A choice needs at least one option and no blank ones: "Yes" and " " do not pass.
      const hasOptions =
        optionPlaces.length > 0 && optionPlaces.every((place) => question.answer![place]?.value.trim())
      return !!question.question.trim() && (!isChoice(question) || hasOptions)
    },

    /** Something was typed and not submitted. */
    get isBegun(): boolean {
      const { question, completeForm } = scope
      // Compares contents with those of an untouched form, so questions already added count as
      // well as a half-typed one.
      return JSON.stringify({ question, completeForm }) !== JSON.stringify(newForm())
    },

    setOption(place: number, value: string): void {
      scope.question.answer![place] = { value }
    },
    formCreate(): void {
      const { answer, answer_number, ...question } = scope.question
      // Takes just the places still asked for: if four options were typed and the number was then
      // lowered to 2, those at 0 and 1 are kept.
      const options = scope.optionPlaces.map((place) => [place, answer![place]!])
      scope.completeForm.form.push(
        options.length ? { ...question, answer_number, answer: Object.fromEntries(options) } : question,
      )
      scope.question = newQuestion()
    },
    removeForm: (index: number) => void scope.completeForm.form.splice(index, 1),

    async submitFeedback(): Promise<void> {
      const generated_form = scope.completeForm
      // What is typed from now on is the next form.
      scope.completeForm = newForm().completeForm
      if (!(await saveRecord(campaignServerApis.submitFeedback, { generated_form }))) {
        const { title, form } = scope.completeForm
        // After a failed save the sent questions go back in front of any added meanwhile, and a
        // title typed meanwhile wins over the sent one.
        scope.completeForm = { title: title || generated_form.title, form: [...generated_form.form, ...form] }
        return
      }
      void tell({
        title: 'Feedback Form Generated Succesfully',
        text: 'Feedback form created successfully. You can use it for survey.',
      })
    },
    deleteForm: async (form: FeedbackForm): Promise<void> =>
      void (await saveRecord(campaignServerApis.deleteFeedBackForm, form)),
  })
  return scope
}
