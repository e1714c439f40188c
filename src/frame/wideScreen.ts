import { onScopeDispose, ref, type Ref } from 'vue'

/** There is room for two things side by side: the width from which the menu stands open, too. */
export function useWideScreen(): Ref<boolean> {
  const query = matchMedia('(min-width: 1100px)')
  const isWide = ref(query.matches)
  const follow = () => (isWide.value = query.matches)
  query.addEventListener('change', follow)
  onScopeDispose(() => query.removeEventListener('change', follow))
  return isWide
}
