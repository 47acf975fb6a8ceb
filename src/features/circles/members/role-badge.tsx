import { Tag } from '@/ui/theme-kit'
import type { CircleRole } from './members-store'

/** Beside the names of those who lead a circle. */
export const RoleBadge = ({ role }: { role: CircleRole }) =>
  role !== 'member' && <Tag label={role === 'owner' ? 'Owner' : 'Admin'} tone={role === 'owner' ? 'warm' : 'plain'} />
