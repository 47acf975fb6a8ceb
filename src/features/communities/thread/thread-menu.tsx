import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ReasonSheet } from '@/features/safety/reason-sheet'
import { ReportButton } from '@/features/safety/report-button'
import { Chip } from '@/ui/notebook-kit'
import { type Action, ChipRow, ErrorLine, SectionLabel, Soft, useAction } from '@/ui/screen-kit'
import { BottomSheet, MenuRow } from '@/ui/theme-kit'
import { modAction } from '../moderation/moderation-store'
import { deleteCommunityReply, deletePost } from '../posts-store'
import { told } from '../told'
import type { Community, CommunityPost, CommunityReply } from '../types'

type ModStep = Parameters<typeof modAction>[1]

/** What a menu is about: the post, or one of its replies. */
export type Target = { type: 'post'; item: CommunityPost } | { type: 'reply'; item: CommunityReply }

const PAUSES = [
  ['1 hour', 1],
  ['24 hours', 24],
  ['7 days', 168],
] as const

const WHY: Partial<Record<ModStep['action'], string>> = {
  remove: 'Why is it coming down?',
  timeout: 'Why the pause?',
  ban: 'Why the ban?',
}

type Props = {
  /** Null while the menu is closed. */
  target: Target | null
  /** Null where it couldn't be read; then nobody looks after it from here. */
  community: Community | null
  isMod: boolean
  onClose: () => void
  onReported: (target: Target) => void
  /** The post is gone: the screen has nothing left to show. */
  onDeleted: () => void
}

/** What one can do about somebody's words, and about one's own. */
export function ThreadMenu(props: Props) {
  const { target, community, onClose } = props
  const action = useAction()
  /** Not among the rows: whoever has closed the menu by then is led away from a deleted post, too. */
  const deleting = useAction({ perKey: true, shown: target !== null })
  /** A step that waits for its reason. */
  const [asked, setAsked] = useState<ModStep | null>(null)
  const ask = (step: ModStep) => {
    onClose()
    action.say(null)
    setAsked(step)
  }
  const send = (step: ModStep) =>
    action.run(step.action, () => modStep(community, step), { close: () => setAsked(null) })

  return (
    <>
      <BottomSheet visible={target !== null} onClose={onClose}>
        {target && <Rows key={target.item.id} {...props} target={target} deleting={deleting} onAsk={ask} />}
      </BottomSheet>
      <ReasonSheet
        open={asked !== null}
        title={(asked && WHY[asked.action]) ?? ''}
        rules={community?.rules.map(({ title }) => title) ?? []}
        error={asked && action.error}
        onClose={() => setAsked(null)}
        onSubmit={async (reason) => !!asked && send({ ...asked, reason })}
      />
    </>
  )
}

type RowsProps = Props & { target: Target; deleting: Action; onAsk: (step: ModStep) => void }

/** Opened again before the answer, it shows what is under way. That closes no menu that was opened since. */
function Rows({ target, community, isMod, deleting, onClose, onReported, onDeleted, onAsk }: RowsProps) {
  const action = useAction({ perKey: true, form: `post menu ${target.item.id}` })
  const isOpen = useRef(true)
  useEffect(() => {
    isOpen.current = true
    return () => {
      isOpen.current = false
    }
  }, [])
  const close = () => isOpen.current && onClose()
  const remove = () =>
    deleting.run(
      target.item.id,
      () => (target.type === 'post' ? deletePost(target.item.id) : deleteCommunityReply(target.item.id)),
      {
        failed: 'Could not delete it. Check your connection and try again.',
        close,
        leave: target.type === 'post' ? onDeleted : undefined,
      },
    )
  const run = (step: ModStep) => action.run(step.action, () => modStep(community, step), { close })

  return (
    <>
      {target.item.mine ? (
        <MenuRow
          danger
          icon="trash-outline"
          label={target.type === 'post' ? 'Delete my post' : 'Delete my reply'}
          busy={deleting.isBusy(target.item.id)}
          onPress={() => void remove()}
        />
      ) : (
        <ReportButton
          targetType={target.type === 'post' ? 'community_post' : 'community_reply'}
          targetId={target.item.id}
          label={target.type === 'post' ? 'Report this post' : 'Report this reply'}
          onDone={onClose}
          onReported={() => onReported(target)}
        />
      )}
      {isMod && community && (
        <ModRows target={target} isBusy={action.isBusy} onStep={(step) => void run(step)} onAsk={onAsk} />
      )}
      <ErrorLine text={deleting.errorOf(target.item.id) ?? action.error} />
    </>
  )
}

const modStep = (community: Community | null, step: ModStep) =>
  told(modAction(community?.id ?? '', step), 'That did not go through. Check your connection and try again.')

type ModProps = {
  target: Target
  /** Whether a step is being written. */
  isBusy: (step: string) => boolean
  onStep: (step: ModStep) => void
  /** The step needs a reason, which the person will see. */
  onAsk: (step: ModStep) => void
}

function ModRows({ target: { type, item }, isBusy, onStep, onAsk }: ModProps) {
  const it = { type, id: item.id }
  const author = item.mine ? null : item.author
  const post = type === 'post' ? (item as CommunityPost) : null
  // With one's own reply there is nothing to do but to delete it.
  if (item.mine && !post && item.status === 'visible') return null
  return (
    <View>
      <SectionLabel text="Moderator" />
      {item.status !== 'visible' && (
        <MenuRow
          icon="checkmark-circle-outline"
          label="Approve"
          busy={isBusy('approve')}
          hint="It becomes visible with its original time"
          onPress={() => onStep({ ...it, action: 'approve' })}
        />
      )}
      {!item.mine && item.status !== 'removed' && (
        <MenuRow
          icon="remove-circle-outline"
          label="Remove"
          hint="The author sees your reason"
          onPress={() => onAsk({ ...it, action: 'remove' })}
        />
      )}
      {post && (
        <>
          <MenuRow
            icon={post.locked_at ? 'lock-open-outline' : 'lock-closed-outline'}
            label={post.locked_at ? 'Open replies' : 'Close replies'}
            busy={isBusy('lock') || isBusy('unlock')}
            onPress={() => onStep({ ...it, action: post.locked_at ? 'unlock' : 'lock' })}
          />
          <MenuRow
            icon="pin-outline"
            label={post.pinned_at ? 'Unpin' : 'Pin to the top'}
            busy={isBusy('pin') || isBusy('unpin')}
            onPress={() => onStep({ ...it, action: post.pinned_at ? 'unpin' : 'pin' })}
          />
        </>
      )}
      {author && (
        <>
          <Soft text="Pause the author here:" style={styles.pause} />
          <ChipRow>
            {PAUSES.map(([label, hours]) => (
              <Chip
                key={hours}
                label={label}
                onPress={() => onAsk({ type: 'member', id: author.id, action: 'timeout', hours })}
              />
            ))}
            <Chip label="Ban" onPress={() => onAsk({ type: 'member', id: author.id, action: 'ban' })} />
          </ChipRow>
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({ pause: { marginTop: 10, marginBottom: 8 } })
