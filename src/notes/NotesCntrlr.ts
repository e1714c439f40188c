import { onScopeDispose } from 'vue'
import type { CollectionItem } from '@/databases/liveCollection'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { notesDataSvc } from './notesDataSvc'
import type { Note } from './notesStore'
import { showPrompt } from '@/frame/dialogs/popups'

export type NotesScope = ReturnType<typeof NotesCntrlr>

/** The staff's own task list. It stays on this device. */
export function NotesCntrlr(screen: RootState) {
  const tasks = notesDataSvc('kassaro_notes_db', 'all_notes_data')
  onScopeDispose(tasks.$close)

  const scope = install(installCommonToolkit(screen), {
    tasks,
    online: false,

    /** In step with the notes of this machine's database server. */
    toggleOnline() {
      scope.online = !scope.online
      if (scope.online) tasks.$syncOn()
      else tasks.$syncOff()
    },

    async createTask() {
      const title = await showPrompt(
        { title: 'New Task', text: 'Enter task:' },
        { placeholder: 'What do you need to do?', okText: 'Create task' },
      )
      if (title) await tasks.$add({ title, completed: false })
    },

    async editTask(task: CollectionItem<Note>) {
      const title = await showPrompt({ title: 'Edit Task', text: '' }, { text: task.title })
      if (title !== undefined && title !== task.title) await tasks.$update({ ...task, title })
    },

    /** Flipped in the list at once, so that a second tap takes the first one back. */
    async toggleCompleted(task: CollectionItem<Note>) {
      task.completed = !task.completed
      await tasks.$update(task)
    },
  })
  return scope
}
