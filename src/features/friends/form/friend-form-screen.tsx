import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { Card, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack, Soft } from '@/ui/screen-kit'
import { NOT_READY } from '../book/not-ready'
import { getFriend } from '../friends-store'
import { NewFriend, StoredFriend } from './friend-forms'

/** Adds a page to the Friends book, or changes one. */
export default function FriendFormScreen() {
  const uid = useUserId()
  const { id } = useParams<{ id?: string }>()
  return id ? <Changing uid={uid} id={id} /> : <NewFriend key={uid} uid={uid} />
}

function Changing({ uid, id }: { uid: string; id: string }) {
  const load = useLoad(uid && `friend:${uid}:${id}`, () => getFriend(id), ['friend_pages'], `friend-${id}`)
  const page = load.data?.state === 'ready' ? load.data.value : null
  if (page) return <StoredFriend key={page.id} uid={uid} page={page} />
  return (
    <Page
      header={<PageHeader title="Edit page" onBack={() => goBack(`/friend/${id}`)} />}
      load={load}
      failed="Couldn't load this page"
    >
      <Card>
        <Soft text={load.data?.state === 'missing' ? NOT_READY : 'This page is no longer in your book.'} />
      </Card>
    </Page>
  )
}
