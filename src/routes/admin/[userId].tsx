export { default } from '@/features/staff/member/member-screen'
