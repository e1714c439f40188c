/*
 * Edits the types of message templates and their texts, each type being saved as one record
 * through the same server call. One dialog creates a type from `newType`, the other changes
 * `template`, a copy of a stored type. Creating and updating first check what was entered and tell
 * the user why they stop. Deleting a type sends it once more, marked `_deleted`.
 */
import { campaignServerApis } from '@/api/campaignServerApis'
import type { TemplateMessage, TemplateType } from '@/documents/campaigns'
import { go } from '@/frame/navigation/navigation'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { utilsSvc } from '@/frame/utilsSvc'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { campaignSvc } from './campaignSvc'
import type { EditedType } from './crmTemplatesCntrlr'
import { askToDelete, isAsOpened, saveRecord, tell } from './saveRecord'

export type TemplateApprovalScope = ReturnType<typeof newCrmTemplateCntrls>

const defaultTmpTypeArr = ['Birthday', 'Anniversary', 'BBC', 'Custom']

/**
 * Takes over nothing but the text, so that an approval given to the earlier wording does not pass
 * to the new one.
 */
const unapproved = ({ message }: TemplateMessage): TemplateMessage => ({
  message,
  bApproved: false,
  modifiedTs: String(Date.now()),
})

/** Template types whose texts have to be approved: each that is new or changed asks for it again. */
export function newCrmTemplateCntrls(screen: RootState) {
  rootState.goBack = () => go('app.promo')
  const scope = install(screen, {
    newType: { templateType: '', message: '' },
    /** A copy, while its dialog is open. */
    template: { _id: '', name: '', templates: [] } as EditedType,

    get crmTemplates() {
      return campaignSvc.getCrmTemplates()
    },
    isDefault: campaignSvc.isDefaultTemplate,

    openNewMode: (): Promise<void> => newMode.open(),
    closeopenNewMode: (): Promise<void> => newMode.close(),
    openNewModal(type: TemplateType): void {
      // A copy, since `updateTemplate` finds the changed texts by comparing them with the stored
      // ones, which typing must not touch.
      scope.template = utilsSvc.clone(type)
      void editor.open()
    },
    CloseOpenNewModal: (): Promise<void> => editor.close(),

    async create(): Promise<void> {
      const { templateType: name, message } = scope.newType
      if (!name || !message)
        return void tell({ title: 'Warning', text: 'Please enter template name & message' })
      if (defaultTmpTypeArr.includes(name))
        return void tell({ title: 'Error', text: 'Cannot create default types please update the existing' })
      // Case does not count: "promo" is refused while "Promo" exists.
      const isSame = (type: TemplateType) => type.name?.toLowerCase() === name.toLowerCase()
      if (scope.crmTemplates.some(isSame))
        return void tell({ title: 'Error', text: 'Template Already exist with same name ' })
      const templates = [unapproved({ message })]
      // `saveRecord` calls this after storing, and only if no other dialog has come to the front;
      // otherwise the typed text stays.
      const closeForm = () => {
        scope.newType = { templateType: '', message: '' }
        void newMode.close()
      }
      // Also false for a second press while the first request is on its way, so success is told
      // once.
      if (!(await saveRecord(campaignServerApis.crmTemplateApi, { name, templates }, closeForm))) return
      void tell({ title: 'Success', text: 'Reach Out To Kassaro Team for Approval' })
    },

    // `newTemplate` is split off because it is a field of the form and not of the stored record;
    // it becomes one more entry in `templates`.
    async updateTemplate({ newTemplate, ...type }: EditedType, isDeletion = false): Promise<void> {
      if (!type.name) return void tell({ title: '', text: 'Template Name Cannot be Empty' })
      const stored = campaignSvc.getCrmTemplateByDocId(type._id)
      if (!isAsOpened(type, stored)) return
      // Texts that the stored type already has keep their entry, approval included. With A and B
      // stored and A changed to C, B stays as it is and C waits for approval.
      const known = new Set(stored?.templates.map(({ message }) => message))
      // Entries without text are dropped, so clearing a text removes it, and an empty
      // `newTemplate` adds nothing.
      const templates = [...type.templates, { message: newTemplate ?? '' }]
        .filter(({ message }) => message)
        .map((template) => (known.has(template.message) ? template : unapproved(template)))
      if (!(await saveRecord(campaignServerApis.crmTemplateApi, { ...type, templates }, editor.close))) return
      void (isDeletion
        ? tell({ title: '', text: 'Template deleted' })
        : tell({ title: 'Success', text: 'Reach Out To Kassaro Team for Approval' }))
    },
    // `toSpliced` gives a new array, so the open copy still has the message if saving fails. Other
    // changes in `type` are saved along with the deletion.
    deleteMessage: (type: EditedType, index: number): Promise<void> =>
      scope.updateTemplate({ ...type, templates: type.templates.toSpliced(index, 1) }, true),

    async deleteTemplate(type: TemplateType): Promise<void> {
      if (await askToDelete())
        await saveRecord(campaignServerApis.crmTemplateApi, { ...type, _deleted: true }, editor.close)
    },
  })
  const newMode = screenDialog(() => import('@/screens/Promo/modal/createNewTempAndMode.vue'), scope)
  const editor = screenDialog(() => import('@/screens/Promo/modal/createCrmTemplate.vue'), scope)
  return scope
}
