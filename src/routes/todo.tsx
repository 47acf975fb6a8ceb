export { default } from '@/features/todos/list/todo-screen'
