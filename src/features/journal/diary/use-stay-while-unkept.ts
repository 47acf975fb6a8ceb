import { usePreventRemove } from 'expo-router'
import { showDialog } from '@/platform/dialog'
import type { PageEditor } from './page-editor'

/** While the phone can't store the draft, what is on the screen is nowhere else: nobody leaves it by accident. */
export function useStayWhileUnkept(page: PageEditor, unkept: boolean) {
  usePreventRemove(unkept, async ({ repeat }) => {
    // There may be room again by now.
    if (await page.keepDraft({})) return repeat()
    showDialog({
      title: 'Leave this page?',
      message: "What you wrote isn't saved, and this phone can't keep it. It will be gone.",
      buttons: [
        { text: 'Stay', style: 'cancel' },
        {
          text: 'Leave',
          style: 'destructive',
          onPress: () => {
            page.show({ unkept: false })
            repeat()
          },
        },
      ],
    })
  })
}
