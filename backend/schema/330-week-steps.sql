-- Week steps: up to three small steps a week toward a plan or a team goal. All of them go with their owner.

select amend('week_steps', 'when it was changed', 'alter table week_steps add updated_at timestamptz not null default now()');
create table if not exists week_steps (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  -- A Monday.
  week_start day not null,
  body text not null check (char_length(body) between 1 and 120),
  -- One of both. A done step outlives its plan, as old days tell of it.
  plan_id uuid references plans on delete set null,
  vision_id uuid,
  team_task_id uuid,
  planned_day day,
  done_on day,
  done_small boolean not null default false,
  done_at timestamptz,
  let_go_on day,
  -- Last week's step that this one continues. No link: that one may be gone when this is saved.
  carried_from uuid,
  sort_order int not null default 0 check (sort_order between 0 and 50),
  created_on day not null default current_date,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  check (num_nonnulls(plan_id, vision_id) <= 1)
);
create index if not exists week_steps_week on week_steps (user_id, week_start);
create index if not exists week_steps_plan on week_steps (plan_id);
create index if not exists week_steps_vision on week_steps (vision_id);
select own_rows('week_steps', '{done_at, updated_at}');
select keep_updated_at('week_steps');
create or replace trigger check_plan_link before insert or update of plan_id on week_steps
  for each row execute function check_plan_link();

create or replace function keep_done_at() returns trigger language plpgsql as $$
begin
  if new.done_on is null then
    new.done_at := null;
    new.done_small := false;
  elsif new.done_at is null or new.done_on is distinct from old.done_on then
    new.done_at := now();
  end if;
  return new;
end $$;
create or replace trigger keep_done_at before insert or update on week_steps for each row execute function keep_done_at();
create or replace trigger end_step_reminders after update of body, done_on, let_go_on, planned_day or delete on week_steps
  for each row execute function end_step_reminders();

/*
 * Three for each plan or goal and week, those that were let go left out. It looks once all rows of a request are written: one
 * that lets a step go may add another. To the app this refusal means "the week is full", so no other check may meet a step
 * that it saves.
 */
create or replace function limit_week_steps() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.take_turns('week steps', user_id) from (select distinct user_id from written order by user_id) writers;
  if exists (
    select from week_steps s
    where s.let_go_on is null and coalesce(s.plan_id, s.vision_id) is not null and exists (
      select from written w where (w.user_id, w.week_start) = (s.user_id, s.week_start)
        and coalesce(w.plan_id, w.vision_id) = coalesce(s.plan_id, s.vision_id)
    )
    group by s.user_id, s.week_start, coalesce(s.plan_id, s.vision_id) having count(*) > 3
  ) then
    raise exception 'week_steps:limit' using errcode = '23514';
  end if;
  return null;
end $$;
create or replace trigger limit_added_steps after insert on week_steps referencing new table as written
  for each statement execute function limit_week_steps();
create or replace trigger limit_changed_steps after update on week_steps referencing new table as written
  for each statement execute function limit_week_steps();

/* The open steps of a plan go with it, or Today would offer them on. */
create or replace function drop_open_steps() returns trigger language plpgsql security definer set search_path = public as $$
begin
  delete from week_steps where plan_id = old.id and done_on is null and let_go_on is null;
  return old;
end $$;
create or replace trigger drop_open_steps before delete on plans for each row execute function drop_open_steps();

/*
 * Whoever leaves a plan or team goal, or is taken out, sees their steps toward it only when they join again. Nobody could stop the
 * reminders.
 */
create or replace function end_reminders_of_left() returns trigger language plpgsql security definer set search_path = public as $$
begin
  delete from todos t using week_steps s
  where t.link_kind = 'week_step' and t.link_id = s.id::text and t.user_id = s.user_id and s.user_id = old.user_id
    and coalesce(s.plan_id, s.vision_id)::text in (to_jsonb(old) ->> 'plan_id', to_jsonb(old) ->> 'vision_id');
  return null;
end $$;
create or replace trigger end_reminders_of_left after delete on plan_members
  for each row execute function end_reminders_of_left();

/* Once a plan or team goal is over, it asks for none of its open steps, and nor do their reminders, unless it is picked up again. */
create or replace function rest_step_reminders() returns trigger language plpgsql security definer set search_path = public as $$
begin
  update todos t set status = case when new.completed_at is null then 'open' else 'let_go' end, let_go_on = new.completed_at::date
  from week_steps s
  where t.link_kind = 'week_step' and t.link_id = s.id::text and t.user_id = s.user_id
    and t.status = case when new.completed_at is null then 'let_go' else 'open' end
    and s.done_on is null and s.let_go_on is null and (s.plan_id = new.id or s.vision_id = new.id);
  return null;
end $$;
create or replace trigger rest_step_reminders after update of completed_at on plans for each row
  when ((new.completed_at is null) <> (old.completed_at is null)) execute function rest_step_reminders();

/* The days on which somebody did a step toward a plan. */
create or replace function private.steps_toward(_plan uuid, _user uuid) returns setof day language sql stable as $$
  select done_on from week_steps where (plan_id, user_id) = (_plan, _user) and done_on is not null
$$;
