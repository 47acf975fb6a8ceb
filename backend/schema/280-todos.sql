-- To-dos: what a person wants to remember to do, with a day, a time and a reminder where they want them.

create table if not exists todos (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  title text not null check (char_length(title) between 1 and 200),
  note text check (char_length(note) <= 1000),
  due_date day,
  due_time time,
  remind boolean not null default false,
  status text not null default 'open' check (status in ('open', 'done', 'let_go')),
  done_at timestamptz,
  done_on day,
  let_go_on day,
  moved_count int not null default 0 check (moved_count between 0 and 32000),
  -- What it reminds of. No reference: a to-do outlives the habit that it was about.
  link_kind text check (link_kind in ('habit', 'week_step', 'routine', 'money_rule')),
  link_id text check (char_length(link_id) <= 100),
  sort_order int not null default 0,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  constraint todos_time_has_day check (due_time is null or due_date is not null),
  constraint todos_reminder_has_time check (not remind or due_time is not null)
);
create index if not exists todos_open on todos (user_id, status, created_at);
create index if not exists todos_done on todos (user_id, done_on);
create index if not exists todos_of_steps on todos (link_id) where link_kind = 'week_step';
select own_rows('todos');
select keep_updated_at('todos');

/*
 * A list holds 200 open things. Reminders of week steps stand on no list and don't count. Neither does the row itself: an
 * add that is sent again may be the last for which there was room. Who takes back a tick is never refused.
 */
create or replace function keep_todos_few() returns trigger language plpgsql as $$
begin
  perform private.take_turns('todos', new.user_id);
  if 200 <= (
    select count(*) from todos
    where user_id = new.user_id and status = 'open' and link_kind is distinct from 'week_step' and id <> new.id
  ) then
    raise exception 'todo:limit';
  end if;
  return new;
end $$;
create or replace trigger keep_todos_few before insert on todos
for each row when (new.status = 'open' and new.link_kind is distinct from 'week_step') execute function keep_todos_few();

/*
 * Nobody sees the reminders of a week step, so they end with it. A step that is open again has them again. One that is put off
 * takes along those for its old day, and those for the day before the new one: on that day "Not today" was pressed.
 */
create or replace function end_step_reminders() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  _ended day;
begin
  if tg_op = 'DELETE' then
    delete from todos where link_kind = 'week_step' and link_id = old.id::text and user_id = old.user_id;
    return null;
  end if;
  _ended := coalesce(new.done_on, new.let_go_on);
  -- New words alone open none that rest with their plan.
  if _ended is distinct from coalesce(old.done_on, old.let_go_on) then
    update todos set status = case when _ended is null then 'open' else 'let_go' end, let_go_on = _ended
    where link_kind = 'week_step' and link_id = new.id::text and user_id = new.user_id
      and status = case when _ended is null then 'let_go' else 'open' end;
  end if;
  if new.body <> old.body then
    update todos set title = new.body
    where link_kind = 'week_step' and link_id = new.id::text and user_id = new.user_id and title = old.body;
  end if;
  if new.planned_day is distinct from old.planned_day then
    update todos set due_date = new.planned_day
    where link_kind = 'week_step' and link_id = new.id::text and user_id = new.user_id and status = 'open'
      and due_date < new.planned_day and due_date in (old.planned_day, new.planned_day - 1);
  end if;
  return null;
end $$;
