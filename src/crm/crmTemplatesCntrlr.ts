/*
 * Lets somebody create, change and delete the template types that campaigns take their texts from.
 * The list is read from `campaignSvc`, while typing happens in `template` for a new type and in
 * `edited` for existing ones. Every change goes out through `saveRecord` to the same API, and its
 * result decides whether the typed text is dropped or kept.
 */
import { campaignServerApis } from '@/api/campaignServerApis'
import { defaultTemplateTypes, type TemplateType } from '@/documents/campaigns'
import { go } from '@/frame/navigation/navigation'
import { utilsSvc } from '@/frame/utilsSvc'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { campaignSvc } from './campaignSvc'
import { askToDelete, isAsOpened, saveRecord, tell } from './saveRecord'

export type CrmTemplatesScope = ReturnType<typeof crmTemplatesCntrlr>

/** A template type while somebody changes it. */
export interface EditedType extends TemplateType {
  newTemplate?: string
}

/** The ready texts of campaigns, by their occasions. */
export function crmTemplatesCntrlr(screen: RootState) {
  rootState.goBack = () => go('app.promo')
  const scope = install(screen, {
    template: { templateType: '', message: '' },
    /** Copies by their ids: what another till changes meanwhile leaves them alone. */
    edited: {} as Record<string, EditedType | undefined>,

    get crmTemplates() {
      return campaignSvc.getCrmTemplates()
    },
    isDefault: campaignSvc.isDefaultTemplate,

    async create(): Promise<void> {
      const { templateType: name, message } = scope.template
      if (!name || !message)
        return void tell({ title: 'Warning', text: 'Please enter template name & message' })
      // The comparison is exact, so a default name in other capitals passes.
      if (defaultTemplateTypes.includes(name))
        return void tell({ title: 'Error', text: 'Cannot create default types please update the existing' })
      const type = { name, templates: [{ message }] }
      const typed = scope.template
      // What is typed from now on is the next one.
      scope.template = { templateType: '', message: '' }
      if (!(await saveRecord(campaignServerApis.crmTemplateApi, type))) {
        // A failed save brings the typed text back, but not over a message begun in the meantime.
        if (!scope.template.message) scope.template = typed
        return
      }
      void tell({ title: 'Success', text: 'Template created!' })
    },

    edit(type: TemplateType): void {
      // Works as a switch: a second call for the same type closes the editor and drops its unsaved
      // changes.
      scope.edited[type._id] = scope.edited[type._id] ? undefined : utilsSvc.clone(type)
    },
    // `newTemplate` is taken out here because it belongs to the editor and must not be sent as a
    // field of the document.
    async updateTemplate({ newTemplate, ...type }: EditedType): Promise<void> {
      if (!isAsOpened(type, campaignSvc.getCrmTemplateByDocId(type._id))) return
      // Emptying a message removes it: texts "a" and "" with the new text "b" are sent as "a" and
      // "b".
      const templates = [...type.templates, { message: newTemplate ?? '' }].filter(({ message }) => message)
      if (!(await saveRecord(campaignServerApis.crmTemplateApi, { ...type, templates }))) return
      scope.edited[type._id] = undefined
      void tell({ title: 'Success', text: 'Template updated!' })
    },
    // Splices a copy, so the message stays in the editor if the save fails. Other unsaved changes
    // to the type are sent along with it.
    deleteMessage: (type: EditedType, index: number): Promise<void> =>
      scope.updateTemplate({ ...type, templates: type.templates.toSpliced(index, 1) }),

    async deleteTemplate(type: TemplateType): Promise<void> {
      if (!(await askToDelete())) return
      // Deleting is a save of the same document, marked with `deleted`.
      if (await saveRecord(campaignServerApis.crmTemplateApi, { ...type, deleted: '1' }))
        void tell({ title: 'Success', text: 'Template deleted!' })
    },
  })
  return scope
}
